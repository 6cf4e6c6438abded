/*
 * Decides which sections a report has, in which order and under which number. The definitions are
 * a fixed list whose build functions run later, each with the ordinal it would get; rendering
 * walks the list once and keeps those that return markup. The ordinals, anchors and descriptions
 * that result are what the cover lists and links to.
 */
import { buildGlobalHospitalLabelMap } from '@/export/document/hospital-labels'
import { buildMatrixPlaceholder, MATRIX_TITLE } from '@/export/document/lab-matrix'
import {
  buildBasicSection,
  buildMedicationsSection,
  buildPersonalInfoSection,
  buildPersonalRecordsSection,
  buildSummarySection,
} from '@/export/document/report-sections'
import { buildTrendSection } from '@/export/document/trend-section'
import {
  buildVisitPackets,
  buildVisitPacketsSection,
  describeVisitPackets,
} from '@/export/document/visit-packets'
import { buildVisitAndLabSection } from '@/export/document/visit-section'
import type { ExportPayload } from '@/export/export-payload'

export interface ExportSectionDefinition {
  key: string
  category: string
  /** This and the description stand in the contents. */
  title: string
  description: string
  /** Gives an empty text where there is nothing to show. */
  build(ordinal: string): string
}

/**
 * What is left of a definition once it is built: the markup in place of the function, with the
 * number and anchor it was given.
 */
export interface RenderedExportSection extends Omit<ExportSectionDefinition, 'build'> {
  ordinal: string
  anchorId: string
  html: string
}

/**
 * The report document finds the matrix section by this key, to swap its body or to learn its
 * anchor.
 */
export const MATRIX_KEY = 'lab-matrix'

/** All sections that a report can have, in its order. */
export function exportSectionDefinitions(payload: ExportPayload): ExportSectionDefinition[] {
  const { organizedLabGroups, medicalRecords, medicalDocuments } = payload
  const groupCount = organizedLabGroups?.length ?? 0
  // Built once and used twice, for the description in the contents and for the section itself, so
  // the two can't disagree.
  const packets = buildVisitPackets(payload)
  // Only a missing list keeps the results in the visits. An empty list counts as present, and the
  // title then promises no results.
  const visits = organizedLabGroups
    ? { title: '就诊记录', description: '按医院与日期整理的复诊医嘱' }
    : { title: '就诊记录及检查结果', description: '按医院与日期整理的就诊内容和检验结果' }
  return [
    {
      key: 'personal',
      category: '快速查看',
      title: '个人基础信息',
      description: '年龄、药物过敏与本人补充的信息',
      build: (ordinal) => buildPersonalInfoSection(payload.personalInfo, ordinal),
    },
    {
      key: 'summary',
      category: '辅助整理',
      title: 'AI 近期状况摘要',
      description: '基于所选记录生成的摘要与复诊沟通重点',
      build: (ordinal) =>
        buildSummarySection(
          payload.summary,
          payload.questions,
          ordinal,
          payload.includeQuestionSection,
        ),
    },
    {
      key: 'basic',
      category: '病历',
      title: '基本情况',
      description: '从就诊记录中整理的现病史与既往史',
      build: (ordinal) => buildBasicSection(medicalRecords, ordinal),
    },
    {
      key: 'medications',
      category: '快速查看',
      title: '用药记录',
      description: '按时间线用药方案整理，最新一份作为当前用药',
      build: (ordinal) => buildMedicationsSection(payload.medicationPlans, ordinal),
    },
    {
      key: 'visits',
      category: '病历',
      ...visits,
      // Once results are organised in groups they are left out here, so that they don't appear a
      // second time beside the visits.
      build: (ordinal) =>
        buildVisitAndLabSection(
          medicalRecords,
          organizedLabGroups ? [] : payload.observations,
          ordinal,
          visits.title,
        ),
    },
    {
      key: MATRIX_KEY,
      category: '检验资料',
      title: MATRIX_TITLE,
      description: `${groupCount} 组整理后指标，按记录日期逐条展示`,
      // The same two conditions under which buildLabMatrixDocument returns a document, so a
      // placeholder page has landscape pages to replace it.
      build: (ordinal) =>
        payload.includeLabMatrix && groupCount > 0 ? buildMatrixPlaceholder(ordinal) : '',
    },
    {
      key: 'visit-packets',
      category: '就诊资料',
      title: '按就诊整理的医疗资料',
      description: describeVisitPackets(packets),
      build: (ordinal) => buildVisitPacketsSection(packets, medicalDocuments, ordinal),
    },
    {
      key: 'trends',
      category: '检验资料',
      title: '检验趋势图',
      description: '所选核心检验指标的数值变化',
      // Takes the single observations and not the organised groups, so the charts don't depend on
      // whether those exist.
      build: (ordinal) =>
        buildTrendSection(
          payload.observations,
          payload.selectedTrendCategories,
          payload.trendStandardHospitalName,
          ordinal,
          buildGlobalHospitalLabelMap(payload),
        ),
    },
    {
      key: 'personal-records',
      category: '检验资料',
      title: '个人记录',
      description: '手动创建且未归入检验趋势的记录',
      build: (ordinal) => buildPersonalRecordsSection(payload.personalRecordGroups, ordinal),
    },
  ]
}

/**
 * Enough for the nine sections above; an eleventh would fall back to digits.
 */
const ORDINALS = ['一', '二', '三', '四', '五', '六', '七', '八', '九', '十']

/** Those with something to show, numbered without gaps. */
export function renderExportSections(payload: ExportPayload): RenderedExportSection[] {
  const rendered: RenderedExportSection[] = []
  for (const { build, ...section } of exportSectionDefinitions(payload)) {
    // Follows from what was kept so far. If the second section turns out empty, the third is
    // offered 二 as well.
    const number = rendered.length + 1
    const ordinal = ORDINALS[number - 1] ?? String(number)
    const html = build(ordinal)
    // The number in the anchor has to equal the position in this list plus one, because
    // openSection writes the ids from that position. Filtering or sorting the list afterwards
    // would break the links in the contents.
    if (html) rendered.push({ ...section, ordinal, anchorId: `report-section-${number}`, html })
  }
  return rendered
}
