return {
  title = 'A roof', story = 'The first night under beams that you have felled. Nobody will call this place empty again.',
  facts = { { icon = 'ui://Common/mark-tasks', title = 'Tasks done', number = 14 }, { icon = 'ui://Common/mark-time', title = 'Days', number = 3 } },
}
