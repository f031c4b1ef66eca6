-- The films that tasks may show: pictures one after the other, each with a text below. The camera comes nearer meanwhile.
-- scene: a component of the package "Login"; to: how near it comes.

return {
  home = {
    { scene = 'Clearing', text = 'film.home.1', seconds = 4.5, to = 1.12 },
    { scene = 'Clearing', text = 'film.home.2', seconds = 4.5, to = 1.3 },
  },
}
