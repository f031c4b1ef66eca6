return {} -- the window shows no data
