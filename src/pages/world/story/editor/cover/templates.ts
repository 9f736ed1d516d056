import type { Size } from '@/utils/drawing'

export const coverCanvasSize: Size = { width: 305, height: 488 }

export type CoverFamily =
  'paper' | 'wash' | 'landscape' | 'celestial' | 'botanical' | 'ribbon' | 'ornate' | 'frame'

export type CoverLayout =
  | 'book'
  | 'quote'
  | 'foreword'
  | 'journal'
  | 'sky'
  | 'sunset'
  | 'forest'
  | 'sea'
  | 'night'
  | 'moon'
  | 'film'
  | 'botanical'
  | 'invitation'
  | 'classic'

export interface CoverTemplate {
  /** Also seeds the scattered details. */
  id: string
  nameKey: `story.coverGenerate.template${string}`
  family: CoverFamily
  /** Places the texts and some ornaments. */
  layout: CoverLayout
  /** The family's variant. */
  decor: string
  background: string
  ink: string
  accent: string
}

function template(
  id: string,
  family: CoverFamily,
  layout: CoverLayout,
  decor: string,
  background: string,
  ink: string,
  accent: string,
): CoverTemplate {
  const nameKey = `story.coverGenerate.template${id[0].toUpperCase()}${id.slice(1)}` as const
  return { id, nameKey, family, layout, decor, background, ink, accent }
}

export const coverTemplates = [
  template('letter', 'paper', 'book', 'fiber', '#f5efdf', '#65443b', '#ae8165'),
  template('quote', 'paper', 'quote', 'grain', '#f9f7ef', '#7b303d', '#ad7a7a'),
  template('sky', 'landscape', 'sky', 'mountains', '#81c8d7', '#fffdf1', '#d5ece6'),
  template('dusk', 'landscape', 'sunset', 'sun', '#eab99f', '#743e41', '#b56869'),
  template('ink', 'paper', 'foreword', 'linen', '#ebe9e0', '#333831', '#939480'),
  template('blush', 'wash', 'quote', 'petals', '#f8edeb', '#8f5363', '#e1acb9'),
  template('night', 'celestial', 'night', 'stars', '#1e2c46', '#f3e5c7', '#bda675'),
  template('grid', 'paper', 'journal', 'grid', '#f6f1df', '#535c54', '#c1b38e'),
  template('film', 'frame', 'film', 'double', '#35332e', '#f4ebd6', '#b5a07c'),
  template('sage', 'botanical', 'botanical', 'sprigs', '#eef0e4', '#44624f', '#839b78'),
  template('rice', 'paper', 'foreword', 'fiber', '#f5efde', '#793b36', '#cbb89b'),
  template('linen', 'paper', 'quote', 'linen', '#f4f2e9', '#4f514c', '#b3ad98'),
  template('lavender', 'wash', 'quote', 'clouds', '#eeebef', '#60516c', '#b6a4c9'),
  template('mint', 'wash', 'quote', 'clouds', '#e4efdd', '#365d49', '#8fbdab'),
  template('pearl', 'wash', 'quote', 'pearl', '#f1f1ee', '#676165', '#d4bacb'),
  template('rain', 'wash', 'foreword', 'rain', '#dbe3e3', '#3f5157', '#9ab6bf'),
  template('forest', 'landscape', 'forest', 'hills', '#779a7c', '#fbf6e7', '#c4d4b2'),
  template('sea', 'landscape', 'sea', 'waves', '#d9e9e7', '#345e70', '#81b1c3'),
  template('moon', 'celestial', 'moon', 'moon', '#313853', '#eee5ce', '#c6b6ce'),
  template('rose', 'botanical', 'botanical', 'roses', '#f6ece6', '#915b69', '#b87888'),
  template('daisy', 'botanical', 'botanical', 'daisies', '#c6c5e5', '#505079', '#faf4d9'),
  template('olive', 'botanical', 'botanical', 'wreath', '#f7f4e8', '#536949', '#8da17a'),
  template('cherry', 'ribbon', 'invitation', 'cherries', '#fff3e8', '#9b3944', '#c25966'),
  template('ribbon', 'ribbon', 'invitation', 'bow', '#f9e6eb', '#965a70', '#d396ae'),
  template('gingham', 'ribbon', 'invitation', 'gingham', '#f9eee6', '#9c5363', '#e6b1bd'),
  template('lace', 'ribbon', 'invitation', 'lace', '#eecee0', '#8f5676', '#c398b4'),
  template('porcelain', 'ornate', 'classic', 'floral', '#faf6eb', '#516f97', '#91a5bd'),
  template('baroque', 'ornate', 'classic', 'scroll', '#e4eef2', '#446983', '#92aebe'),
  template('bluebow', 'ornate', 'classic', 'bow', '#fbf8ef', '#3d6292', '#8faacb'),
  template('loveletter', 'frame', 'book', 'feather', '#d8b6a6', '#80413f', '#bd8a7d'),
]
