import { defineConfig, type OxlintOverride } from 'oxlint'

// Each floor of the house may import from the floors below it and sideways, never from above.
const floors = [
  ['routes'],
  ['shell'],
  [
    'indicators',
    'reports',
    'user-metrics',
    'capture',
    'review',
    'metrics',
    'trends',
    'medications',
    'body-signals',
    'check-in',
    'timeline',
    'backup-sync',
    'lab-repair',
    'export',
    'education',
    'onboarding',
    'dev-seed',
  ],
  ['account'],
  ['store'],
  ['ui'],
  ['platform'],
]

const neverUp = floors.slice(1).map((floor, index): OxlintOverride => ({
  files: floor.map((room) => `src/${room}/**`),
  rules: {
    'no-restricted-imports': [
      'error',
      {
        patterns: [
          {
            group: floors
              .slice(0, index + 1)
              .flat()
              .flatMap((room) => [`@/${room}/*`, `@/${room}/**`, `../${room}/*`]),
            message:
              'Imports go down the house, never up. Name the shape and let shell/ hand it in.',
          },
        ],
      },
    ],
  },
}))

export default defineConfig({
  plugins: ['typescript', 'import', 'react', 'unicorn', 'oxc', 'promise', 'vitest'],
  categories: { correctness: 'error' },
  rules: {
    'import/no-cycle': ['error', { ignoreTypes: false }],
    'react/exhaustive-deps': 'error',
    'react/rules-of-hooks': 'error',
    'typescript/no-explicit-any': 'error',
    'no-console': 'error',
    'vitest/require-mock-type-parameters': 'off',
    'import/no-default-export': 'error',
    eqeqeq: ['error', 'always', { null: 'ignore' }],
  },
  overrides: [
    ...neverUp,
    {
      files: ['src/routes/**', 'src/workshop/**', '*.config.*'],
      rules: { 'import/no-default-export': 'off' },
    },
    {
      files: ['scripts/**', 'dev-service/**', 'e2e/**', '**/*.bench.ts'],
      rules: { 'no-console': 'off' },
    },
    // In a journey, waiting for what the person sees is the expectation.
    { files: ['e2e/**'], rules: { 'vitest/expect-expect': 'off' } },
  ],
  ignorePatterns: ['dist', 'android', 'node_modules', '.data', 'looks'],
})
