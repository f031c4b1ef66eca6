// One kind of ground on the map: its surface where the mask has it, and a pen's line around it.
uniform sampler2D _MaskTex;

// How often the surface is repeated along the map.
uniform float _Surfaces;

// Cosine and sine of the angle by which the map will be turned: what is drawn on it stands upright then.
uniform vec4 _Turn = vec4(1, 0, 0, 0);

float there(vec2 place)
{
    return texture(_MaskTex, place).r;
}

void main()
{
    // Borders follow tiles; a hand would not draw them straight.
    vec2 drawn = uv + 0.0016 * vec2(sin(uv.y * 190.0 + 3.0 * sin(uv.x * 67.0)), sin(uv.x * 170.0 + 3.0 * sin(uv.y * 59.0)));
    float inside = there(drawn);
    float line = smoothstep(0.33, 0.36, inside) * (1.0 - smoothstep(0.40, 0.45, inside));
    vec4 surface = texture(_MainTex, fract(mat2(_Turn.x, _Turn.y, -_Turn.y, _Turn.x) * uv * _Surfaces));
    color = vec4(mix(surface.rgb, vec3(0.23, 0.16, 0.15), 0.55 * line), smoothstep(0.33, 0.36, inside));
}
