// The whole picture of the world: injuries darken its edges, and ghosts see it in gray.
#pragma blend none
uniform sampler2D _MaskTex;
uniform vec4 _RangeColor;
uniform float _Range = 0.6;
uniform float _RangeInner = 1.0;
uniform float _FlowSpeed;
uniform float _FlowSize;
uniform float _DamageLevel;
uniform float _Saturation = 1.0;
uniform float _Seconds;

void main()
{
    vec4 world = texture(_MainTex, uv);
    float angle = _Seconds * _FlowSpeed * 6.28;
    vec4 mask = texture(_MaskTex, uv + _FlowSize * vec2(sin(angle), cos(angle)));
    // Some masks are soft in their colour, others only in their transparency.
    float cloud = mask.r * mask.a;
    float toEdge = length(uv - 0.5) * 1.414 * mix(0.8, 1.2, cloud);
    // Even the corners stay visible.
    float glow = 0.6 * clamp(smoothstep(_Range, _RangeInner, toEdge) * _DamageLevel, 0.0, 1.0);
    float grey = dot(world.rgb, vec3(0.299, 0.587, 0.114));
    color = vec4(mix(mix(vec3(grey), world.rgb, _Saturation), _RangeColor.rgb, glow), world.a);
}
