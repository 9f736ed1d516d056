import { createRequire } from 'node:module'
import postcss from 'postcss'
import { oldestBrowsers } from '../build/browsers.mjs'

const { api, css, javascript } = createRequire(import.meta.url)('@mdn/browser-compat-data')

/** Newer than the oldest browsers, but usable: the page works without it, or we supply it. */
const allowed = new Set([
  // refinements
  'text-wrap',
  'overscroll-behavior',
  'overscroll-behavior-x',
  'overscroll-behavior-y',
  'overflow-anchor',
  'scrollbar-width',
  'content-visibility',
  'contain-intrinsic-size',
  'word-break: auto-phrase',
  'contain-intrinsic-height',
  'PopStateEvent.hasUAVisualTransition',
  // late only in flex layout
  'align-content: start',
  'place-items: start',
  'place-content: start',
  // compiled by the build
  'color-mix()',
  // src/platform/polyfills.ts
  'HTMLElement.inert',
])

/** Whether one of the oldest browsers lacks the feature. Prefixed support counts: the build adds prefixes. */
function isTooNew(feature) {
  const support = feature?.__compat?.support
  if (!support) return false
  const has = (browser, version) =>
    [support[browser]]
      .flat()
      .some(
        entry =>
          !entry.flags && parseFloat(String(entry.version_added).replace('≤', '')) <= parseFloat(version),
      )
  // A desktop sibling counts too: what phones only ignore (cursor, resize) is not a matter of age.
  const { chrome, ios } = oldestBrowsers
  return (
    !(has('chrome_android', chrome) || has('chrome', chrome)) ||
    !(has('safari_ios', ios) || has('safari', ios))
  )
}

/** Pairs of a name and whether it is too new, for all that a CSS node uses. */
function* featuresOf(node) {
  if (node.type === 'atrule') yield [`@${node.name}`, isTooNew(css['at-rules'][node.name])]
  if (node.type === 'rule')
    for (const [text, name] of node.selector.matchAll(/::?([a-z][\w-]*)/g))
      yield [text, isTooNew(css.selectors[name])]
  if (node.type !== 'decl' || allowed.has(node.prop) || node.prop.startsWith('-webkit-')) return
  const property = css.properties[node.prop]
  yield [node.prop, isTooNew(property)]
  for (const word of node.value.split(/[\s,]+/)) yield [`${node.prop}: ${word}`, isTooNew(property?.[word])]
  for (const [, name] of node.value.matchAll(/([\w-]+)\(/g))
    yield [`${name}()`, isTooNew(css.types[name] ?? css.types.color[name] ?? css.types.image[name])]
  for (const [, unit] of node.value.matchAll(/\d([dsl]v(?:h|w|i|b|min|max)|cq\w+|r?lh)\b/g))
    yield [unit, true]
}

const isInSupports = node => !!node && (node.name === 'supports' || isInSupports(node.parent))

/** `a.b?.()`, `a.b?.c`, `a.b ?? c`, `typeof a.b`, or code under a condition that names the feature. */
function isGuarded(node, name, sourceCode) {
  const { parent } = node
  if (parent.optional && parent.property !== node) return true
  if (parent.operator === 'typeof' || (parent.operator === '??' && parent.left === node)) return true
  return sourceCode.getAncestors(node).some(ancestor => {
    const test = ancestor.type === 'LogicalExpression' ? ancestor.left : ancestor.test
    return test && new RegExp(`'${name}' in |typeof [\\w.]*${name}\\b`).test(sourceCode.getText(test))
  })
}

/** Lets ESLint open a style sheet; the rule parses the text itself. */
export const styleSheetParser = {
  meta: { name: 'style-sheet' },
  parse: text => ({
    type: 'Program',
    body: [],
    tokens: [],
    comments: [],
    range: [0, text.length],
    loc: { start: { line: 1, column: 0 }, end: { line: 1, column: 0 } },
  }),
}

/** Reports script and style that the oldest supported browsers do not understand. */
export const browserSupportRule = {
  meta: {
    type: 'problem',
    messages: {
      tooNew: `{{name}} is missing in iOS ${oldestBrowsers.ios} or Chromium ${oldestBrowsers.chrome}; see "Weight and older phones" in CONTRIBUTING.md`,
      insecure: 'crypto.randomUUID is missing on http origins; use randomId()',
    },
  },
  create(context) {
    const { sourceCode } = context
    const services = sourceCode.parserServices
    const report = (name, place) =>
      allowed.has(name) || context.report({ ...place, messageId: 'tooNew', data: { name } })

    function checkStyle(text, offset) {
      postcss.parse(text).walk(node => {
        if (isInSupports(node)) return
        for (const [name, tooNew] of featuresOf(node))
          if (tooNew) report(name, { loc: sourceCode.getLocFromIndex(offset + node.source.start.offset) })
      })
    }

    function checkGlobal(node, name) {
      const feature = api[name] ?? javascript.builtins[name] ?? api.Window[name]
      if (isTooNew(feature) && !isGuarded(node, name, sourceCode)) report(name, { node })
    }

    return {
      Program(program) {
        if (context.filename.endsWith('.css')) return checkStyle(sourceCode.text, 0)
        for (const [tag, text] of context.filename.endsWith('.vue')
          ? sourceCode.text.matchAll(/^<style.*>([^]*?)<\/style>/gm)
          : [])
          checkStyle(text, sourceCode.text.indexOf(tag) + tag.indexOf('>') + 1)
        const scope = sourceCode.getScope(program)
        const globals = [...scope.through, ...scope.variables.flatMap(variable => variable.references)]
        for (const { identifier, isValueReference } of globals)
          if (isValueReference) checkGlobal(identifier, identifier.name)
      },
      'MemberExpression[computed=false]'(node) {
        const { name } = node.property
        if (name === 'randomUUID') return context.report({ node, messageId: 'insecure' })
        const declaration = services.getSymbolAtLocation(node.property)?.declarations?.[0]
        if (!declaration || !services.program.isSourceFileDefaultLibrary(declaration.getSourceFile())) return
        // An interface, or the type of a `declare var` for static members.
        const { parent } = declaration
        const owner = (parent.name ?? parent.parent?.name)?.text?.replace(/^Readonly|Constructor$/, '')
        // Members of a mixin (CanvasPath) are listed under the interface that includes it.
        const members =
          api[owner] ??
          javascript.builtins[owner] ??
          api[services.getTypeAtLocation(node.object).getNonNullableType().symbol?.name]
        // Where the whole interface is new, the place that obtains the object is reported.
        if (isTooNew(members)) return
        const feature =
          members &&
          [name, `${name}_static`].filter(key => Object.hasOwn(members, key)).map(key => members[key])[0]
        if (isTooNew(feature) && !isGuarded(node, name, sourceCode)) report(`${owner}.${name}`, { node })
      },
      'Literal[regex.pattern=/\\(\\?<[=!]/]': node => report('A lookbehind', { node }),
    }
  },
}
