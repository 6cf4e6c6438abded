import { StyleSheet, View } from 'react-native'
import type { PrescribedMedication } from '@/reports/papers/material-records'
import { reportCategoryLabel, resolveMedicalDocumentCategory } from '@/results/report-category'
import { ReportCategoryMark } from '@/results/report-category-mark'
import { MEDICAL_RECORD, type MedicalRecordField } from '@/timeline/papers/medical-record-form'
import { PaperOriginal } from '@/timeline/papers/paper-original'
import { PaperCard, PaperPage } from '@/timeline/papers/paper-page'
import { usePaperForm } from '@/timeline/papers/use-paper-form'
import { type TextFieldOf, TextFields } from '@/timeline/text-fields'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { useRouteParams } from '@/ui/use-route-params'

type Fields = readonly TextFieldOf<MedicalRecordField>[]

const VISIT: Fields = [
  { name: 'hospitalName', label: '医院', placeholder: '市人民医院' },
  { name: 'departmentName', label: '科室', placeholder: '风湿免疫科' },
  { name: 'visitDate', label: '就诊日期', placeholder: 'YYYY-MM-DD' },
]
const FINDINGS: Fields = [
  { name: 'chiefComplaint', label: '主诉', placeholder: '主要不适...' },
  { name: 'presentIllness', label: '现病史', placeholder: '本次就诊前的症状经过...' },
  { name: 'pastHistory', label: '既往史', placeholder: '既往疾病、手术、过敏史...' },
  { name: 'diagnosis', label: '诊断', placeholder: '系统性红斑狼疮...' },
]
const ADVICE: Fields = [
  { name: 'treatment', label: '处理 / 医嘱', placeholder: '用药调整、随访安排...' },
  { name: 'notes', label: '其他备注', placeholder: '...' },
]

/** A record of a visit as the service read it, to be looked through and corrected. */
export function MedicalRecordScreen() {
  const { id } = useRouteParams<{ id: string }>()
  return <MedicalRecordPage key={id} id={id} />
}

function MedicalRecordPage({ id }: { id: string }) {
  const { open, change, save, remove, ...state } = usePaperForm(id, MEDICAL_RECORD)
  return (
    <PaperPage
      title={open ? '门诊病历' : '病历'}
      deleteLabel="删除病历及图片"
      onSave={save}
      onRemove={remove}
      {...state}
    >
      {open && (
        <>
          <PaperOriginal
            table="medical_records"
            id={id}
            imageUrl={open.paper.imageUrl}
            height={320}
          />
          <PaperCard title="基本信息">
            <KindRow documentType={open.paper.documentType} />
            <TextFields fields={VISIT} values={open.form} onChange={change} />
          </PaperCard>
          <PaperCard title="病历内容">
            <TextFields fields={FINDINGS} values={open.form} onChange={change} minHeight={72} />
            <Prescription medications={open.paper.prescribedMedications ?? []} />
            <TextFields fields={ADVICE} values={open.form} onChange={change} minHeight={72} />
          </PaperCard>
        </>
      )}
    </PaperPage>
  )
}

function KindRow({ documentType }: { documentType: string | null }) {
  const kind = resolveMedicalDocumentCategory(documentType)
  return (
    <View style={styles.kind}>
      <Text style={styles.kindLabel}>类型</Text>
      <ReportCategoryMark category={kind} size={24} />
      <Text style={styles.kindName}>{reportCategoryLabel(kind)}</Text>
    </View>
  )
}

function Prescription({ medications }: { medications: readonly PrescribedMedication[] }) {
  if (medications.length === 0) return null
  return (
    <View style={styles.prescription}>
      <Text style={styles.prescriptionTitle}>本次开药</Text>
      {medications.map(({ name, dose, frequency, note }, place) => (
        <View key={place}>
          <Text style={styles.medicine}>{name}</Text>
          {(dose || frequency) && (
            <Text style={styles.directions}>{[dose, frequency].filter(Boolean).join(' · ')}</Text>
          )}
          {note && <Text style={styles.directions}>{note}</Text>}
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  kind: { flexDirection: 'row', alignItems: 'center', gap: L.space.sm },
  kindLabel: { ...T.caption, flex: 1, color: C.inkSoft },
  kindName: { ...T.bodyMed, color: C.ink },
  prescription: {
    gap: L.space.md,
    padding: L.space.lg,
    borderRadius: L.radius.input,
    backgroundColor: C.sageSoft,
  },
  prescriptionTitle: { ...T.caption, color: C.sageDeep },
  medicine: { ...T.rowTitle, fontWeight: '700', color: C.ink },
  directions: { ...T.bodySm, lineHeight: 20, color: C.inkSoft },
})
