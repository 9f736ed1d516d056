/*
 * Builds the lists of motions and expressions that can be played on a doll's Live2D model. The
 * action map decides first; for a kind that it leaves empty, the entries of the model's manifest
 * are used. Both sources end in the same filter and shortening of labels.
 */
import type { ChatConfig } from '@/api/modules/agent'
import { normalizeLive2dActionMap, type ActionKind } from '@/features/live2d/action-map'
import { expressionEntries, live2dStripFile, motionEntries } from '@/features/live2d/manifest'
import { firstCharacters } from '@/utils/format/text'
import { readObject } from '@/utils/format/values'

export interface Live2dActionOption {
  kind: ActionKind
  /** As it is shown: at most six characters. */
  label: string
  name: string
  group?: string
  index?: number
  file?: string
}

/** Of each kind, the actions that the owner has named; if there are none, all that the model has. */
export function actionOptionsOf(config: ChatConfig): Record<ActionKind, Live2dActionOption[]> {
  const manifest = readObject(config.live2dManifest)
  const stored = readObject(config.live2dActionMap)
  // The stored map wins as a whole once it has a single key; the two maps are not merged.
  const map = normalizeLive2dActionMap(Object.keys(stored).length ? stored : manifest.actionMap)

  function optionsOf(kind: ActionKind, unnamed: Omit<Live2dActionOption, 'kind'>[]) {
    const named = Object.entries(map[kind]).map(([label, { internalName, group, index, file }]) => {
      // An expression without an internal name is played by its label; a motion keeps the empty
      // name and still has its group, index and file.
      const name = kind === 'expressions' ? internalName || label : internalName
      return { label, name, group, index, file }
    })
    return (named.length ? named : unnamed)
      .filter(({ label }) => label)
      .map(option => ({ ...option, kind, label: firstCharacters(option.label, 6) }))
  }

  return {
    motions: optionsOf(
      'motions',
      motionEntries(manifest).map(({ name, path: file, group, index }) => {
        // A group without files can still be listed: the empty Tap group in the presence test
        // appears as "Tap".
        return { label: name || live2dStripFile(file) || group, name, group, index, file }
      }),
    ),
    expressions: optionsOf(
      'expressions',
      expressionEntries(manifest).map(({ name, path, isText }) => {
        // For a text entry such as 'shy' the path is itself the name, so nothing is stripped.
        const label = name || (isText ? path : live2dStripFile(path))
        return { label, name: label }
      }),
    ),
  }
}
