import { t } from '@/texts'

export interface FosterMessage {
  role: 'me' | 'assistant'
  text: string
}

/** Stands in for the doll's picture beside its messages. */
export const nameInitial = (name: string): string => [...(name || t('foster.dollFallback'))][0]
