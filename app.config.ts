import type { ExpoConfig } from 'expo/config'

const config: ExpoConfig = {
  name: 'Orivane',
  slug: 'orivane',
  scheme: 'orivane',
  version: '1.0.0',
  orientation: 'default',
  userInterfaceStyle: 'light',
  backgroundColor: '#FBF8F2',
  platforms: ['android', 'web'],
  android: { package: 'app.orivane', versionCode: 1 },
  web: { bundler: 'metro', output: 'single' },
  plugins: [
    ['expo-router', { root: './src/routes' }],
    'expo-sqlite',
    'expo-secure-store',
    'expo-font',
    'expo-localization',
    'expo-image-picker',
    ['expo-splash-screen', { backgroundColor: '#FBF8F2' }],
  ],
}

export default config
