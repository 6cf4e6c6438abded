import { type TurboModule, TurboModuleRegistry } from 'react-native'
import type { CodeOrigin } from '@/platform/code-origin.types'

interface SourceCode extends TurboModule {
  getConstants(): { scriptURL: string | null }
}

/** The bundler's address as this phone reaches it: an emulator knows the machine that it runs on as 10.0.2.2. */
function readBundlerHost(): string | null {
  const { scriptURL } = TurboModuleRegistry.getEnforcing<SourceCode>('SourceCode').getConstants()
  return /^https?:\/\/([^/]+)/.exec(scriptURL ?? '')?.[1] ?? null
}

export const codeOrigin: CodeOrigin = {
  page: null,
  developmentHost: __DEV__ ? readBundlerHost() : null,
}
