return {
  thing = { icon = 'axe' }, name = 'Axe', hint = '', isReady = true,
  facts = { { title = 'Damage', value = '12 (+2)' }, { title = 'Upgrades', value = '1 of 3' } },
  needs = {
    { title = 'Twigs', icon = 'twigs', where = '', count = '12 / 2' }, { title = 'Flint', icon = 'flint', where = '', count = '9 / 1' },
  },
}
