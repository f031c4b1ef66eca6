local function close() uiMgr:CloseWindow('TalkerWnd', true, true) end

return {
  name = 'Odo', look = require('Wnd.ExamplePeople').Odo,
  text = 'You came just in time, Wren. The lamp by the path has gone out, and when it gets dark there, the '
    .. '[b][color=#9c3f30]gloombells[/color][/b] come down to the houses. Would you light it again?',
  replies = {
    { title = "I'll light the lamp.", icon = 'ui://Common/mark-tasks', act = close },
    { title = 'Show me what you sell.', icon = 'coin', act = close },
    { title = 'What are gloombells?', icon = 'ui://Common/mark-talk', act = close },
    { title = 'Not now.', act = close },
  },
}
