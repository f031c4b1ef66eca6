// Letters of the glyph atlas, in the colour of their vertices.
uniform vec4 _Color = vec4(1);
uniform sampler2D _GlyphAtlas;

void main()
{
    // Texts count the atlas's pixels from its top left, so that their places stay right when it grows.
    vec2 size = vec2(textureSize(_GlyphAtlas, 0));
    color = vertexColor * _Color;
    color.a *= texture(_GlyphAtlas, vec2(uv.x, size.y - uv.y) / size).r;
}
