/*
 * Builds the parts that stand before the sections: the cover with its facts and contents, and the
 * header above the first section. Both are plain strings made from the date and the rendered
 * sections, so the sections must be rendered first.
 */
import type { RenderedExportSection } from '@/export/document/report-contents'
import { esc } from '@/export/document/report-texts'
import { lowerWing, upperWing } from '@/ui/brand-shapes'
import { C } from '@/ui/colours'

export const REPORT_TITLE = '患者医疗报告'

/**
 * Draws the shape and its mirror image. The matrix maps x to 100 - x, so a point at 20 lands at 80
 * and the pair is symmetric within the 100 wide view box.
 */
const wing = (shape: string, color: string) =>
  `<path d="${shape}" fill="${color}"/><path d="${shape}" fill="${color}" transform="matrix(-1 0 0 1 100 0)"/>`

const LOGO = `<svg viewBox="0 0 100 100" role="img" aria-label="Orivane Logo">${wing(upperWing, C.sage)}${wing(lowerWing, C.sageDeep)}</svg>`

/** The first page, with the contents. */
export function buildCover(generatedAt: string, sections: readonly RenderedExportSection[]) {
  return `<div class="cover"><div class="cover-brand"><span>${LOGO}</span><div><strong>Orivane</strong><small>ORIVANE</small></div></div>
<p class="cover-kicker">就诊资料整理</p><h1>${REPORT_TITLE}</h1>
<p class="cover-subtitle">将本人记录的基础信息、用药、检验结果和其他医疗资料整理在一起，便于就诊时快速查阅和定位原文。</p>
<div class="cover-facts"><div><span>生成日期</span><strong>${esc(generatedAt)}</strong></div><div><span>报告内容</span><strong>${sections.length} 个章节</strong></div></div>
<div class="toc"><div class="toc-head"><h2>目录</h2><span>右侧数字为起始页</span></div>${sections.map(buildTocEntry).join('')}</div>
<p class="cover-note">就诊资料以 V01、V02 按医院与就诊时间编号，每组先列检验单、再列其他资料。本报告仅供就诊沟通参考，不构成诊断、治疗建议或医生意见，请结合原始资料与医生判断核对。</p></div>`
}

function buildTocEntry(
  { anchorId, ordinal, title, description }: RenderedExportSection,
  index: number,
) {
  // The numbered class tells the entries apart in the printed page, and index + 1 matches the
  // number in the anchor. The element itself holds no page number.
  return `<a class="toc-entry" href="#${anchorId}"><span>${ordinal}</span><strong>${esc(title)}</strong><em>${esc(description)}</em><i class="toc-page-marker toc-page-marker-${index + 1}" aria-hidden="true"></i></a>`
}

export function buildReportHeader(generatedAt: string) {
  return `<div class="report-header"><div><strong>${REPORT_TITLE}</strong><p>由 Orivane生成 · 数据来源：个人记录与已保存医疗资料 · 仅供就诊沟通参考，不构成诊断意见</p></div><span>生成日期：${esc(generatedAt)}</span></div>`
}
