return {
  title = 'Big workbench', caption = 'Upgrade', missing = 'Flint',
  brings = 'Lets you craft better items',
  cost = '<img src="ui://Resources/plank" width="18" height="18"/>8 <img src="ui://Resources/stone" width="18" height="18"/>6',
}
