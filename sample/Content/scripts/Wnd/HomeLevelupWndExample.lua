return {
  title = 'Big workbench', does = 'Improve', missing = 'flint',
  brings = 'Better things can be made there',
  cost = '<img src="ui://Resources/plank" width="18" height="18"/>8 <img src="ui://Resources/stone" width="18" height="18"/>6',
}
