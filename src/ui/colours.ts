/** Colours. */
export const C = {
  sage: '#3E8C70',
  sageDeep: '#2A6B53',
  sageMid: '#A8D4B9',
  sageSoft: '#E7F0EA',
  sageMist: '#D2E3D7',
  sageSelection: 'rgba(62,140,112,0.16)',

  cream: '#FBF8F2',
  creamOverlay: 'rgba(251,248,242,0.94)',
  paper: '#FFFFFF',
  paperAction: '#FDFCF9',
  paperWarm: '#F5F0E6',

  ink: '#22312B',
  inkSoft: '#5A6964',
  inkAffordance: '#7E8A85',
  inkMute: '#9AA8A2',
  inkGhost: '#C7D0CB',

  disabledSurface: '#F1EEE8',
  disabledText: '#B8C0BB',
  disabledSubtle: '#C0C7C2',

  coral: '#E69076',
  coralTrace: '#F8D9CB',
  coralLight: '#F0B79C',
  coralHistory: '#E0A992',
  coralDeep: '#C96B4E',
  coralSoft: '#FBE7DE',
  coralText: '#C9694C',
  coralGradeText: '#A8543A',
  coralBorder: 'rgba(230,144,118,0.40)',

  medicationViolet: '#9B8EC4',
  medicationVioletSoft: '#ECE7F5',
  medicationVioletText: '#6E619A',
  medicationVioletBorder: 'rgba(155,142,196,0.40)',

  amber: '#D9A04A',
  amberText: '#9A6B2E',
  amberSoft: '#F6E8CC',

  sky: '#7FA8C0',
  skyText: '#527B92',
  skySoft: '#E2ECF1',

  rose: '#D27A8E',
  roseSoft: '#F7E4E9',

  metricLow: '#3B72D6',
  metricNormal: '#338639',

  chartDumbbell: '#DCE5E1',
  chartDumbbellHi: '#E8CDA0',
  chartEmpty: '#EDE8DE',
  chartPresence: '#9FCCB0',

  line: 'rgba(34,49,43,0.08)',
  lineSoft: 'rgba(34,49,43,0.05)',
  lineStrong: 'rgba(34,49,43,0.11)',

  overlaySoft: 'rgba(34,49,43,0.12)',
  overlayStrong: 'rgba(34,49,43,0.50)',
} as const
