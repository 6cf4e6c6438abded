import { disclaimerTexts } from '@/account/legal-texts/disclaimer'
import { filingParagraphs, privacyTexts } from '@/account/legal-texts/privacy'
import { termsTexts } from '@/account/legal-texts/terms'
import { APP_MAKER, SUPPORT_EMAIL } from '@/platform/build-settings'
import { fill, getAppLanguage } from '@/ui/locale'
import { mapTexts, toTraditional } from '@/ui/to-traditional'

export interface LegalDoc {
  readonly title: string
  readonly effectiveDate: string
  readonly intro: readonly string[]
  readonly sections: readonly LegalSection[]
}

export interface LegalSection {
  readonly title: string
  readonly important?: true
  readonly body?: readonly string[]
  readonly bullets?: readonly string[]
}

type LegalDocs = Readonly<Record<'disclaimer' | 'privacy' | 'terms', LegalDoc>>

const chineseTexts: LegalDocs = {
  disclaimer: disclaimerTexts.zh,
  privacy: privacyTexts.zh,
  terms: termsTexts.zh,
}

export const LEGAL_DOCS = withSettings(chineseTexts)

const englishDocs = withSettings<LegalDocs>({
  disclaimer: disclaimerTexts.en,
  privacy: privacyTexts.en,
  terms: termsTexts.en,
})

const traditionalDocs: Partial<Record<keyof LegalDocs, LegalDoc>> = {}

/** The document that a route names, in the language of the app; the privacy policy for any other name. */
export function getLegalDoc(route?: string | readonly string[]): LegalDoc {
  const wanted = typeof route === 'string' ? route : route?.[0]
  const name = wanted === 'disclaimer' || wanted === 'terms' ? wanted : 'privacy'
  const language = getAppLanguage()
  if (language === 'en') return englishDocs[name]
  if (language === 'zh-Hans') return LEGAL_DOCS[name]
  return (traditionalDocs[name] ??= withSettings(toTraditional(withoutFiling(chineseTexts[name]))))
}

function withSettings<Texts>(texts: Texts): Texts {
  const settings = { maker: APP_MAKER, supportEmail: SUPPORT_EMAIL }
  return mapTexts(texts, (text) => fill(text, settings))
}

function withoutFiling(doc: LegalDoc): LegalDoc {
  return {
    ...doc,
    sections: doc.sections.map((section) =>
      section.body
        ? { ...section, body: section.body.filter((text) => !filingParagraphs.includes(text)) }
        : section,
    ),
  }
}
