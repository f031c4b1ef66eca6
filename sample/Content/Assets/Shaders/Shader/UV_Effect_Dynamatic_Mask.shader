// A moving picture under a moving mask.
#pragma depth test
uniform sampler2D _MaskTex;
uniform vec4 _TintColor = vec4(1);

// The picture's way in a second, and the mask's.
uniform vec4 _Scroll;
uniform float _Seconds;

// From -1, nothing, to 1, everything.
uniform float _Dis;

void main()
{
    vec4 picture = texture(_MainTex, uv + _Scroll.xy * _Seconds) * _TintColor * vertexColor;
    float mask = texture(_MaskTex, uv + _Scroll.zw * _Seconds).r;
    color = vec4(picture.rgb, picture.a * clamp(mask + _Dis, 0.0, 1.0));
}
