/** The four lists of a user's relations, in the order of their tabs, with the keys of their names. */
export const relationKinds = {
  follow: 'subscription.following',
  fans: 'subscription.fans',
  adopt: 'subscription.adopted',
  foster: 'subscription.fostered',
}

export type RelationKind = keyof typeof relationKinds
