-- The films that quests can show: slowly growing pictures, each with a text below.
-- scene: the component of the package "Login" that shows the picture; shows: values for its parts, see Show.lua

return {
  home = {
    {
      scene = 'Clearing', shows = { hut = false, tent = false, lamp = false, flame = false, campfire = false },
      text = 'film.home.1', seconds = 4.5, endScale = 1.12,
    },
    { scene = 'Clearing', shows = { hut = false, tent = false }, text = 'film.home.2', seconds = 4.5, endScale = 1.3 },
  },
}
