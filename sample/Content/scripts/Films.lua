-- The films that quests can show: slowly growing pictures, each with a text below.
-- scene: the component of the package "Login" that shows the picture

return {
  home = {
    { scene = 'Clearing', text = 'film.home.1', seconds = 4.5, endScale = 1.12 },
    { scene = 'Clearing', text = 'film.home.2', seconds = 4.5, endScale = 1.3 },
  },
}
