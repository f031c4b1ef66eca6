// Land that the player hasn't seen: paper, with the slanting strokes of a pen. The picture says how much of it is left.

// Cosine and sine of the angle by which the map will be turned: the strokes always slant the same way.
uniform vec4 _Turn = vec4(1, 0, 0, 0);

void main()
{
    vec2 place = mat2(_Turn.x, _Turn.y, -_Turn.y, _Turn.x) * uv;
    float stroke = smoothstep(0.40, 0.48, abs(fract((place.x - place.y) * 90.0) - 0.5));
    color = vec4(mix(vec3(0.914, 0.851, 0.706), vec3(0.70, 0.58, 0.42), 0.22 * stroke), texture(_MainTex, uv).r);
}
