const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// The browser's SQLite is a WebAssembly file that the bundler must hand out as it is.
config.resolver.assetExts.push('wasm')

// The library for gestures takes these along wherever they are installed, and does without them as well.
const leftOut = /^react-native-(reanimated|worklets)(\/|$)/
config.resolver.resolveRequest = (context, name, platform) =>
  context.resolveRequest(context, leftOut.test(name) ? `${name}/left-out` : name, platform)

module.exports = config
