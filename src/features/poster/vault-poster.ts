import { signVaultImage } from '@/features/vault/pictures/sign-image'
import { t } from '@/texts'
import { box, loadPicture, type Box, type Drawing, type Picture, type Shape } from '@/utils/drawing'
import { firstCharacters } from '@/utils/format/text'
import { footer, posterWidth, textWriter, type PosterContext } from './poster'

/** Photos, names and the count: never an amount of money. Pictures are stored paths or URLs. */
export interface VaultPosterData {
  type: 'vault'
  title?: string
  count?: number
  heroImage?: string
  heroName?: string
  heroMeta?: string
  items?: { name: string; cat?: string; img?: string }[]
}

export const wallItems = ({ items = [] }: VaultPosterData, long: boolean) => items.slice(0, long ? 6 : 0)

/** The hero's picture, then those of the wall. */
export function loadVaultPictures(data: VaultPosterData, long: boolean) {
  const paths = [data.heroImage, ...wallItems(data, long).map(({ img }) => img)]
  return Promise.all(paths.map(async path => loadPicture(await signVaultImage(path))))
}

export function layOutVaultPoster(
  data: VaultPosterData,
  [hero, ...tiles]: (Picture | undefined)[],
  context: PosterContext,
): Drawing {
  const { palette, measure, logo } = context
  const write = textWriter(measure)
  const items = wallItems(data, context.long)
  const wallEnd = 278 + (items.length ? 12 + 160 * Math.ceil(items.length / 2) : 0)
  const height = wallEnd + 96
  const heroBox = box(14, 78, 312, 200)

  const photo = (picture: Picture | undefined, box: Box, radius: number): Shape =>
    picture
      ? { kind: 'picture', picture, box, radius }
      : { kind: 'stripes', background: palette.stripeB, stripe: palette.stripeA, box, radius }

  const wall = items.flatMap(({ name }, index): Shape[] => {
    const [x, y] = [14 + 160 * (index % 2), 290 + 160 * Math.floor(index / 2)]
    const tile = photo(tiles[index], box(x, y, 152, 152), 10)
    const label = firstCharacters(name, 6)
    if (!label) return [tile]
    const pill = box(x + 6, y + 130, 13 * [...label].length + 12, 16)
    return [
      tile,
      { kind: 'box', box: pill, radius: 8, fill: 'rgba(255,253,246,0.88)' },
      write(label, [x + 12, y + 142], 10, '#7a5c3e'),
    ]
  })

  const shapes: Shape[] = [
    { kind: 'box', box: box(0, 0, posterWidth, height), fill: palette.bg },
    {
      kind: 'box',
      box: box(0, 0, posterWidth, 7),
      fill: { from: [0, 0], to: [posterWidth, 0], colors: [palette.band, palette.gold] },
    },
    write(data.title || t('shareSheet.defaultVaultTitle'), [14, 40], 22, palette.strong, { width: 228 }),
    write(t('shareSheet.itemCount', { count: data.count || items.length }), [14, 58], 11, palette.muted),
    { kind: 'picture', picture: logo, box: box(272, 14, 54, 54), fit: 'contain' },
    photo(hero, heroBox, 14),
    {
      kind: 'box',
      box: box(14, 230, 312, 48),
      radius: [0, 0, 14, 14],
      fill: { from: [0, 230], to: [0, 278], colors: ['rgba(30,20,10,0)', 'rgba(30,20,10,.68)'] },
    },
    write(data.heroName || t('shareSheet.defaultCollection'), [26, 265], 12, '#fffdf6', { width: 120 }),
    write(data.heroMeta ?? '', [150, 265], 9, '#fffdf6', { width: 120 }),
    ...wall,
    { kind: 'line', from: [14, wallEnd + 12], to: [326, wallEnd + 12], stroke: palette.line },
    ...footer(
      context,
      wallEnd + 26,
      t('shareSheet.vaultFooterMain', { name: context.owner }),
      t('shareSheet.vaultPhotosOnly'),
    ),
  ]
  return { width: posterWidth, height, shapes }
}
