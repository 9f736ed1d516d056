import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'
import { browserSupportRule, styleSheetParser } from './scripts/lint/browser-support.mjs'
import { layersRule } from './scripts/lint/layers.mjs'

export default tseslint.config(
  { ignores: ['dist', 'dist-*', 'test-results'] },
  tseslint.configs.recommended,
  vue.configs['flat/recommended'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: tseslint.parser } } },
  {
    rules: {
      'no-undef': 'off',
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      '@typescript-eslint/no-unused-expressions': 'off',
      'no-empty': ['error', { allowEmptyCatch: true }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/no-v-html': 'error',
    },
  },
  {
    files: ['{src,service}/**/*.{ts,vue}'],
    plugins: { project: { rules: { layers: layersRule } } },
    rules: { 'project/layers': 'error' },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: 'CallExpression[callee.object.name=console] > Identifier.arguments[name=error]',
          message:
            'Log describeError(error): the console would keep the error, and with it the page, in memory.',
        },
        {
          selector: ':function Property[kind=/^[gs]et$/]',
          message:
            'Use a function or a ref: V8 keeps the first accessor of an object literal, and all that it sees, for good.',
        },
      ],
    },
  },
  {
    files: ['**/*.{ts,vue}'],
    languageOptions: { parserOptions: { projectService: true, extraFileExtensions: ['.vue'] } },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  { files: ['src/**/*.css'], languageOptions: { parser: styleSheetParser } },
  {
    files: ['src/**/*.{ts,vue,css}'],
    ignores: ['**/*.test.ts'],
    plugins: { browsers: { rules: { support: browserSupportRule } } },
    rules: { 'browsers/support': 'error' },
  },
  prettier,
)
