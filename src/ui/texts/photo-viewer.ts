export const photoViewer = {
  deleteTitle: ['删除照片', 'Delete Photo'],
  deleteBody: ['删除后无法恢复。', 'This cannot be undone.'],
  optionalTags: ['可选标签', 'Optional tags'],
  delete: ['删除照片', 'Delete Photo'],
  unavailable: ['照片暂时无法显示', 'Photo unavailable'],
} as const
