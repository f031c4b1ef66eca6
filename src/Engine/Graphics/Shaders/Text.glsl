// Draws glyphs in the colour of their vertices. Emoji have their own colours and white vertices.
uniform vec4 _Color = vec4(1);
uniform sampler2D _GlyphAtlas;

// 1 if the atlas only contains alpha, and 0 if it also contains colours for emoji.
uniform float _GlyphAlphaOnly;

void main()
{
    // Texture coordinates are in pixels from the top left, so that they stay valid when the atlas grows.
    vec2 size = vec2(textureSize(_GlyphAtlas, 0));
    vec4 glyph = texture(_GlyphAtlas, vec2(uv.x, size.y - uv.y) / size);
    color = vertexColor * _Color * mix(glyph, vec4(1, 1, 1, glyph.r), _GlyphAlphaOnly);
}
