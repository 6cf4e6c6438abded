import type { ValueKind } from '@/indicators/value-kinds'
import { t } from '@/ui/locale'
import { C } from '@/ui/tokens'

export function kindLabel(kind: ValueKind) {
  return {
    numeric: t('metricHome.metricTypeNumeric'),
    ordinal: t('metricHome.metricTypeOrdinal'),
    categorical: t('metricHome.metricTypeCategorical'),
    text: t('metricHome.metricTypeText'),
  }[kind]
}

export function kindColor(kind: ValueKind) {
  return { numeric: C.sage, ordinal: C.sky, categorical: C.amber, text: C.inkMute }[kind]
}

export function kindSoftColor(kind: ValueKind) {
  return {
    numeric: C.sageSoft,
    ordinal: C.skySoft,
    categorical: C.amberSoft,
    text: C.paperWarm,
  }[kind]
}
