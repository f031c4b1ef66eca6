return {
  title = 'A roof', story = 'Your first night under beams you cut yourself. Nobody will call this place empty again.',
  facts = {
    { icon = 'ui://Common/mark-tasks', title = 'Quests completed', number = 14 },
    { icon = 'ui://Common/mark-time', title = 'Days in the valley', number = 3 },
  },
}
