-- The films that quests can show: pictures with a text below, while the camera moves closer. scene: a component of the package
-- "Login"; to: the scale at the end.

return {
  home = {
    { scene = 'Clearing', text = 'film.home.1', seconds = 4.5, to = 1.12 },
    { scene = 'Clearing', text = 'film.home.2', seconds = 4.5, to = 1.3 },
  },
}
