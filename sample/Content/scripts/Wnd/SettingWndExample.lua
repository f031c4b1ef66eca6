return { 60, 80, 70, 50 } -- the volumes of music, effects, nature and voices
