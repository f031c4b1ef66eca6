using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The settings of a weather template: the colour of the sky and a colour cube, an image that maps each colour to another, for
/// every season, time of day and weather. <see cref="WeatherObjCtrl"/> takes them over.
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

    /// <summary>The colour of the sky for ghosts.</summary>
    public Color Death_Color = Color.White;

    /// <summary>The colour of the sky in dungeons that are seen through a lens.</summary>
    public Color Sullbeck_Lens_Color = Color.White;

    /// <summary>Only used by scripts.</summary>
    public Color Sanity_Color = new(1, 1, 1, 0);

    // The colours of the weather that players can choose for their homes.
    public Color Home_Day_Color = Color.White;
    public Color Home_Night_Color = Color.White;
    public Color Home_Sunny_Color = Color.White;

    /// <summary>The colour of homes with no chosen weather. White: the same colours as elsewhere.</summary>
    public Color Home_Color = Color.White;

    /// <summary>At dusk, the colour at the upper left of the screen, where the sun is, and at the lower right.</summary>
    public Color Dusk_Sun_Color = Color.White;
    public Color Dusk_Far_Color = Color.White;

    /// <summary>The colours of shadows on the ground. Alpha is the strength of the shadow.</summary>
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
    public Texture? season_cube_autumn_fullmoon; // used in every season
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

    // For scripts.
    public Texture? season_cube_spring_fullmoon;
    public Texture? season_cube_summer_fullmoon;
    public Texture? season_cube_winter_fullmoon;
    public Texture? lunacy_cube;
    public Texture? brazmoria2_cube;

    /// <summary>The ripples on wet ground, if the usual ones are missing.</summary>
    public Texture? RainNorTex;

    // Templates may set these starting values. The weather replaces them before the first picture.
    public Color mMainColor = Color.Black;
    public Color CurBackColor = Color.White;

    public ObjectTemplate? RainParticlePrefab;
    public ObjectTemplate? SnowParticlePrefab;
    public ObjectTemplate? WindParticlePrefab;

    /// <summary>Drops that fall in dungeons while it rains.</summary>
    public ObjectTemplate? WetParticlePrefab;

    /// <summary>How many seconds it takes snow to cover the ground.</summary>
    public float snowFadeSpeed = 12;

    /// <summary>The progress of the change from one colour cube to the next, from 0 to 1.</summary>
    public float level;

    /// <summary>The strength of the cube for ghosts and low sanity, from 0 to 1.</summary>
    public float levelEffect;
}
