// Letters of the glyph atlas, in the colour of their vertices. Emoji have their own, and white vertices.
uniform vec4 _Color = vec4(1);
uniform sampler2D _GlyphAtlas;

// Without emoji the atlas has one byte for a pixel, its alpha.
uniform float _GlyphAlphaOnly;

void main()
{
    // Texts count the atlas's pixels from its top left, so that their places stay right when it grows.
    vec2 size = vec2(textureSize(_GlyphAtlas, 0));
    vec4 letter = texture(_GlyphAtlas, vec2(uv.x, size.y - uv.y) / size);
    color = vertexColor * _Color * mix(letter, vec4(1, 1, 1, letter.r), _GlyphAlphaOnly);
}
