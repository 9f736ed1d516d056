import type { SmartFillModule, SmartFillValues } from '@/api/modules/vault'
import { cleanAmountInput } from '@/features/vault/model/money'
import { t } from '@/texts'

export type MakeupMode = 'append' | 'replace'

export interface SmartFillApplyPayload {
  module: SmartFillModule
  /** One record for each makeup entry; exactly one for the other modules. */
  values: SmartFillValues[]
  makeupMode: MakeupMode
}

const smartFillFieldLabels: Record<string, string> = {
  date: 'vault.smartFill.fields.date',
  method: 'vault.smartFill.fields.method',
  full: 'vault.money.full',
  deposit: 'vault.money.deposit',
  balance: 'vault.money.balance',
  shipping: 'vault.money.shipping',
  other: 'vault.money.other',
  artist: 'vault.form.artist',
  finishDate: 'vault.smartFill.fields.finishDate',
  duration: 'vault.smartFill.fields.duration',
  current: 'vault.form.currentMakeup',
  type: 'vault.form.typeLabel',
  workshop: 'vault.form.workshop',
  orderDate: 'vault.smartFill.fields.orderDate',
  etaDate: 'vault.smartFill.fields.etaDate',
  platform: 'vault.smartFill.fields.platform',
  buyer: 'vault.form.buyer',
  price: 'vault.form.dealPrice',
  fee: 'vault.form.serviceFee',
}

const amountFields = ['full', 'deposit', 'balance', 'shipping', 'other', 'price', 'fee']

/** Amounts such as "1,200" or "500元" become what the form's fields would keep of them. */
export const cleanAmounts = (values: SmartFillValues): SmartFillValues =>
  Object.fromEntries(
    Object.entries(values).map(([field, value]) => [
      field,
      amountFields.includes(field) ? cleanAmountInput(String(value ?? '')) : value,
    ]),
  )

/** An unknown key is shown as it is. */
export function fieldLabel(key: string): string {
  const field = key.replace(/Paid$/, '')
  if (!Object.hasOwn(smartFillFieldLabels, field)) return key
  const label = t(smartFillFieldLabels[field])
  return field === key ? label : `${label} · ${t('vault.smartFill.fields.paidStatus')}`
}

function valueText(value: unknown): string {
  if (typeof value === 'boolean') return t(value ? 'vault.smartFill.yes' : 'vault.smartFill.no')
  return String(value ?? '') || '—'
}

const rowKey = (index: number, field: string) => `${index}.${field}`

/** One row for each proposed value, beside the value at the same place in `current`. */
export const previewRows = (module: SmartFillModule, proposed: SmartFillValues[], current: object[]) =>
  proposed.flatMap((values, index) =>
    Object.entries(values).map(([field, value]) => ({
      key: rowKey(index, field),
      label:
        (module === 'makeup' ? `${t('vault.form.makeupN', { n: index + 1 })} · ` : '') + fieldLabel(field),
      oldValue: valueText(Reflect.get(current[index] ?? {}, field)),
      newValue: valueText(value),
    })),
  )

/** Without the rows that were switched off, and without entries that this leaves empty. */
export const chosenValues = (
  proposed: SmartFillValues[],
  switchedOff: ReadonlySet<string>,
): SmartFillValues[] =>
  proposed
    .map((values, index) =>
      Object.entries(values).filter(([field]) => !switchedOff.has(rowKey(index, field))),
    )
    .filter(fields => fields.length)
    .map(fields => Object.fromEntries(fields))
