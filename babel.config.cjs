module.exports = function (api) {
  api.cache(true)
  return {
    presets: ['babel-preset-expo'],
    // Screens that load with their route: the journeys on a phone's components run where nothing loads by itself.
    env: { test: { plugins: ['@babel/plugin-transform-dynamic-import'] } },
  }
}
