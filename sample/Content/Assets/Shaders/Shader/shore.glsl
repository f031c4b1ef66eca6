// Where land is around the view, as seen from above.
uniform sampler2D _LandTex;

// The same, softened: as far as foam and shallows reach, and the way down to deep water.
uniform sampler2D _ShoreTex;
uniform sampler2D _DepthTex;

// West, south, width and depth of these pictures in the world.
uniform vec4 _LandArea = vec4(0, 0, 1, 1);

vec2 onMap(vec2 place)
{
    return (place - _LandArea.xy) / _LandArea.zw;
}
