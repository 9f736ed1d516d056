import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

/** A folder's imports may point down the table in CONTRIBUTING.md only. */
const room = (files, ...above) => ({
  files: [files],
  rules: {
    'no-restricted-imports': [
      'error',
      {
        patterns: above.map(name => ({ group: [`@/${name}`], message: `${files} may not use ${name}` })),
      },
    ],
  },
})
const screens = ['pages', 'homeCom', 'diyVudPage']

export default tseslint.config(
  { ignores: ['dist', 'test-results'] },
  tseslint.configs.recommended,
  vue.configs['flat/recommended'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: tseslint.parser } } },
  {
    rules: {
      'no-undef': 'off',
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      '@typescript-eslint/no-explicit-any': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      '@typescript-eslint/no-unused-expressions': 'off',
      'no-empty': ['error', { allowEmptyCatch: true }],
      'vue/multi-word-component-names': 'off',
      'vue/require-default-prop': 'off',
      'vue/no-v-html': 'error',
    },
  },
  room('src/platform/**', ...screens, 'components', 'domain', 'utils', 'store', 'api', 'texts', 'shell'),
  room('src/shell/**', ...screens, 'components', 'domain', 'utils', 'store', 'api', 'texts'),
  room('src/{store,api,texts}/**', ...screens, 'components', 'domain', 'utils'),
  room('src/domain/**', ...screens, 'components', 'utils', 'store', 'api', 'shell', 'platform'),
  room('src/utils/**', ...screens, 'components'),
  room('src/components/**', ...screens),
  room('src/{pages,homeCom,diyVudPage}/**', ...screens),
  prettier,
)
