const { getConfig } = require('expo/config')
const PhoneEnvironment = require('jest-expo/src/preset/nativeEnvironment.js')

// A run that is killed leaves its workers behind, which would go on by themselves. Listening for that would keep them, too.
setInterval(() => process.connected === false && process.exit(), 1000).unref()

/** Each file of tests has a service of its own, which runs outside of what the tests replace. */
module.exports = class extends PhoneEnvironment {
  async setup() {
    await super.setup()
    // What the app still waits for beside its screens must not outlast the tests.
    for (const name of ['setTimeout', 'setInterval']) {
      const start = this.global[name]
      this.global[name] = (...args) => start(...args).unref()
    }
    const { startService } = await import('../../dev-service/service.ts')
    this.global.service = await startService()
    this.global.appConfig = getConfig(process.cwd()).exp
    const parts = ['phone', 'boxes', 'faults', 'page'].map((name) => import(`./layout/${name}.ts`))
    this.global.phoneLayout = Object.assign({}, ...(await Promise.all(parts)))
    Object.assign(this.global.process.env, {
      EXPO_PUBLIC_SERVICE_ADDRESS: this.global.service.url,
      EXPO_OS: 'android',
      EXPO_ROUTER_IMPORT_MODE: 'sync',
    })
  }

  async teardown() {
    await this.global.service?.close()
    await super.teardown()
  }
}
