const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// The browser's SQLite is a WebAssembly file that the bundler must hand out as it is.
config.resolver.assetExts.push('wasm')

module.exports = config
