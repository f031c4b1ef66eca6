-- Formats seconds as minutes and seconds: FormatMinutes(245) returns 4:05.

return function(seconds)
  return ('%d:%02d'):format(seconds // 60, math.floor(seconds % 60))
end
