using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The colours of a world's seasons, hours and weathers, as its weather template gives them: the colour of the sky, and a
/// colour cube, a picture that says what becomes of each colour.
/// </summary>
public class WeatherObj : Component
{
    public Color Spring_Day_Fine_Color = Color.White;
    public Color Spring_Day_Rain_Color = Color.White;
    public Color Spring_Day_Snow_Color = Color.White;
    public Color Spring_Dusk_Fine_Color = Color.White;
    public Color Spring_Dusk_Rain_Color = Color.White;
    public Color Spring_Dusk_Snow_Color = Color.White;
    public Color Spring_Night_Fine_Color = Color.White;
    public Color Spring_Night_Rain_Color = Color.White;
    public Color Spring_Night_Snow_Color = Color.White;

    public Color Summer_Day_Fine_Color = Color.White;
    public Color Summer_Day_Rain_Color = Color.White;
    public Color Summer_Day_Snow_Color = Color.White;
    public Color Summer_Dusk_Fine_Color = Color.White;
    public Color Summer_Dusk_Rain_Color = Color.White;
    public Color Summer_Dusk_Snow_Color = Color.White;
    public Color Summer_Night_Fine_Color = Color.White;
    public Color Summer_Night_Rain_Color = Color.White;
    public Color Summer_Night_Snow_Color = Color.White;

    public Color Autumn_Day_Fine_Color = Color.White;
    public Color Autumn_Day_Rain_Color = Color.White;
    public Color Autumn_Day_Snow_Color = Color.White;
    public Color Autumn_Dusk_Fine_Color = Color.White;
    public Color Autumn_Dusk_Rain_Color = Color.White;
    public Color Autumn_Dusk_Snow_Color = Color.White;
    public Color Autumn_Night_Fine_Color = Color.White;
    public Color Autumn_Night_Rain_Color = Color.White;
    public Color Autumn_Night_Snow_Color = Color.White;

    public Color Winter_Day_Fine_Color = Color.White;
    public Color Winter_Day_Rain_Color = Color.White;
    public Color Winter_Day_Snow_Color = Color.White;
    public Color Winter_Dusk_Fine_Color = Color.White;
    public Color Winter_Dusk_Rain_Color = Color.White;
    public Color Winter_Dusk_Snow_Color = Color.White;
    public Color Winter_Night_Fine_Color = Color.White;
    public Color Winter_Night_Rain_Color = Color.White;
    public Color Winter_Night_Snow_Color = Color.White;

    public Color FullMoon_Color = new(1, 0, 0);
    public Color Brazmoria_Color = new(0.7f, 0.7f, 0.7f);
    public Color Cave_Color = Color.Black;

    /// <summary>As the dead see the world.</summary>
    public Color Death_Color = Color.White;

    /// <summary>Through a lens.</summary>
    public Color Sullbeck_Lens_Color = Color.White;

    // What a player has chosen for his home.
    public Color Home_Day_Color = Color.White;
    public Color Home_Night_Color = Color.White;
    public Color Home_Sunny_Color = Color.White;

    /// <summary>What dusk adds where the sun is, at the upper left, and takes away at the far side.</summary>
    public Color Dusk_Sun_Color = Color.White;
    public Color Dusk_Far_Color = Color.White;

    /// <summary>The shade of what stands on the ground; its alpha says how strong it is.</summary>
    public Color Shade_Color = new(0.23f, 0.18f, 0.29f, 0.3f);
    public Color Dusk_Shade_Color = new(0.23f, 0.18f, 0.29f, 0.44f);
    public Color Cloudy_Shade_Color = new(0.23f, 0.18f, 0.29f, 0.2f);

    public Texture? identity_cube;
    public Texture? cave_cube;
    public Texture? death_cube;
    public Texture? insanity_cube_day;
    public Texture? insanity_cube_dusk;
    public Texture? insanity_cube_night;
    public Texture? insanity_cube_fullmoon;
    public Texture? brazmoria_cube;
    public Texture? sullbeck_lens_cube;
    public Texture? molehat_cube_day;
    public Texture? molehat_cube_night;
    public Texture? home_day_cube;
    public Texture? home_night_cube;
    public Texture? home_sunny_cube;
    public Texture? season_cube_autumn_fullmoon;
    public Texture? season_cube_spring_day;
    public Texture? season_cube_spring_dusk;
    public Texture? season_cube_spring_night;
    public Texture? season_cube_summer_day;
    public Texture? season_cube_summer_dusk;
    public Texture? season_cube_summer_night;
    public Texture? season_cube_autumn_day;
    public Texture? season_cube_autumn_dusk;
    public Texture? season_cube_autumn_night;
    public Texture? season_cube_winter_day;
    public Texture? season_cube_winter_dusk;
    public Texture? season_cube_winter_night;

    /// <summary>Seconds in which snow covers the ground.</summary>
    public float snowFadeSpeed = 12;
}
