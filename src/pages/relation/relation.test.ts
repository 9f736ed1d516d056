import { expect, test } from 'vitest'
import { ApiError } from '@/api/errors'
import { box } from '@/utils/drawing'
import { flatLines, hashUnit, positionAt, projectGraph } from './canvas/geometry'
import { createRelationForm } from './dialogs/relation-form'
import { createHistory } from './history'
import {
  buildGraphPayload,
  isMissingGraphError,
  mergeGraphs,
  moveNode,
  normalizeAgents,
  readGraph,
  relationColorMap,
  type Graph,
} from './model'
import { layoutGraphPicture } from './picture/layout'

const dolls = normalizeAgents(
  [{ id: 1, name: '月见' }, { agentId: 'abc' }, { name: 'no id' }, { id: 3 }],
  true,
)
const edge = (sourceAgentId: string, targetAgentId: string, relationName: string) => ({
  sourceAgentId,
  targetAgentId,
  relationName,
})
const pair = readGraph(dolls[0], {
  nodes: [
    { id: 1, x: 50, y: 50 },
    { id: 'abc', x: 90, y: 50 },
  ],
  edges: [
    edge('1', 'abc', '挚友；同伴'),
    edge('abc', '1', '家人'),
    edge('1', 'abc', ' 挚友;'),
    edge('1', 'gone', ''),
  ],
})

test.each([
  [
    'out of range',
    [
      { id: 1, x: 0, y: 100 },
      { id: 2, x: '33.3333', y: null },
    ],
    [
      ['1', 8, 92],
      ['2', 33.33, 8],
    ],
  ],
  [
    'no numbers',
    [{ id: 1 }, { id: 2, x: 'abc' }, { id: 3 }],
    [
      ['1', 50, 50],
      ['2', 50, 20],
      ['3', 50, 80],
    ],
  ],
  [
    'no root',
    [{ id: 2, x: 10, y: 10 }],
    [
      ['1', 50, 50],
      ['2', 10, 10],
    ],
  ],
  ['the root alone', [{ id: 1, x: 10, y: 10 }], [['1', 50, 50]]],
])('stored nodes are normalised: %s', (_, nodes, expected) => {
  const saved = buildGraphPayload(readGraph(dolls[0], { nodes })).nodes
  expect(saved.map(({ agentId, x, y }) => [agentId, x, y])).toEqual(expected)
})

test.each([
  [404, undefined, false],
  [404, { code: 404 }, true],
  [200, { code: '404' }, true],
  [200, { code: 500, msg: '关系图不存在' }, true],
  [200, { code: 500, msg: 'Graph NOT found' }, true],
  [404, { code: 500, msg: '服务忙' }, false],
  [503, { code: 404, msg: 'Not found' }, false],
])('status %d with %j is a missing graph: %s', (status, envelope, missing) => {
  expect(isMissingGraphError(new ApiError(status, envelope as never, ''))).toBe(missing)
})

test('parallel lines alternate sides whichever doll they start from, and equal titles share a colour', () => {
  const lines = flatLines(pair, { width: 250, height: 200 })
  expect(lines.map(({ middle }) => middle.y - 100)).toEqual([12, -12, 24])
  expect(lines.map(({ color }) => color)).toEqual(['#d26b72', '#c49a52', '#d26b72'])
  expect([...relationColorMap(pair.edges).keys()]).toEqual(['挚友', '家人', '关系'])
})

test('in 3D parallel lines merge, and a doll stands at the depth of its id', () => {
  const { nodes, lines } = projectGraph(
    pair,
    { width: 300, height: 600 },
    { yaw: 0, pitch: 0, zoom: 1, distance: 500 },
  )
  expect(['abc', '12'].map(hashUnit)).toEqual([0.982, 0])
  expect(lines).toMatchObject([{ title: '挚友，家人', color: '#d26b72' }])
  expect(nodes[0].at).toMatchObject({ x: 150, y: 300, scale: 1, opacity: 0.8 })
  expect(nodes[1].at.x).toBeCloseTo(150 + (120 * 500) / (500 - 0.982 * 102))
})

test.each([
  [1, false, { x: 25, y: 100 }],
  [1.25, false, { x: 30, y: 90 }],
  [1.25, true, { x: 90, y: 70 }],
])('a touch at zoom %d, landscape %s', (zoom, landscape, position) => {
  expect(positionAt({ x: 60, y: 420 }, box(10, 20, 200, 400), zoom, landscape)).toEqual(position)
})

test('the history keeps 50 snapshots, skips unchanged ones, and drops the redo steps on a change', () => {
  const history = createHistory()
  history.reset(pair)
  for (let x = 10; x <= 60; x++) for (const y of [20, 20]) history.commit(moveNode(pair, '1', { x, y }))
  let steps = 0
  for (; history.canUndo; steps++) history.undo()
  expect([steps, history.graph!.nodes[0].x, history.canRedo]).toEqual([49, 11, true])
  history.commit(pair)
  expect(history.canRedo).toBe(false)
})

test.each([
  [
    'moved and added there',
    moveNode({ ...pair, edges: [...pair.edges, edge('abc', '1', '师徒')] }, 'abc', { x: 20, y: 20 }),
    ['家人', ' 挚友;', '', '恋人', '师徒'],
    20,
  ],
  ['cleared there', readGraph(dolls[0]), ['恋人'], 90],
])('the edits here stay when the graph was %s', (_, latest, names, x) => {
  const edited = { ...pair, edges: [...pair.edges.slice(1), edge('1', 'abc', '恋人')] }
  const { edges, nodes } = mergeGraphs(pair, edited, latest)
  expect([edges.map(({ relationName }) => relationName), nodes.map(node => [node.agentId, node.x])]).toEqual([
    names,
    [
      ['1', 50],
      ['abc', x],
    ],
  ])
})

test('a line to a doll outside the graph adds it, in one undo step', () => {
  const history = createHistory()
  history.reset(readGraph(dolls[0]))
  const form = createRelationForm(history, () => dolls)
  form.openAdd('1')
  form.confirm()
  expect(history.canUndo).toBe(false)
  for (const preset of ['恋人', '挚友', '家人', '恋人']) form.togglePreset(preset)
  form.confirm()
  form.confirm()
  expect(history.graph).toMatchObject({
    nodes: [{}, { agentId: 'abc', y: 20 }],
    edges: [edge('1', 'abc', '挚友；家人')],
  })

  form.openEdit(0)
  form.openPicker('source')
  form.choose(dolls[1])
  expect(form.ends).toEqual({ source: 'abc', target: '1' })
  history.undo()
  expect(history.graph).toEqual(readGraph(dolls[0]))
})

test.each([
  [300, 700],
  [600, 1200],
  [150, 420],
  [0, 742],
])('a canvas of 300 × %d gives a picture %d high', (height, expected) => {
  const picture = { canvas: { width: 300, height }, portraits: [], theme: 'day' as const }
  const heightOf = (graph: Graph) => layoutGraphPicture({ ...picture, graph }, () => 10).height
  expect(heightOf({ ...pair, edges: [] })).toBe(expected)
  expect(heightOf(pair)).toBeGreaterThan(expected + 50) // the legend stands below
})
