return {
  curr_layout_id = 2,
  home_layout = {
    { layout_id = 1, name = 'Summer', buildings = { {}, {}, {} } }, { layout_id = 2, name = 'Market day', buildings = { {}, {} } },
  },
}
