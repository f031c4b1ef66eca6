// A moving picture under a mask that stays.
#pragma depth test
uniform sampler2D _MaskTex;
uniform vec4 _TintColor = vec4(1);
uniform vec4 _Scroll;
uniform float _Seconds;

// From -1, nothing, to 1, everything.
uniform float _Dis;

void main()
{
    vec4 picture = texture(_MainTex, uv + _Scroll.xy * _Seconds) * _TintColor * vertexColor;
    color = vec4(picture.rgb, picture.a * clamp(texture(_MaskTex, uv).r + _Dis, 0.0, 1.0));
}
