-- The films that quests can show: pictures with a text below, which slowly grow. scene: the picture, a component of the package
-- "Login"

return {
  home = {
    { scene = 'Clearing', text = 'film.home.1', seconds = 4.5, endScale = 1.12 },
    { scene = 'Clearing', text = 'film.home.2', seconds = 4.5, endScale = 1.3 },
  },
}
