return { name = 'Hazel Yard', setting = { weather_id = 1, day_night_id = 2, bgm_id = 3 } }
