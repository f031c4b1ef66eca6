// Fire is never still.
uniform float _Seconds;

// How far its light reaches now, as a part of its usual reach.
float flicker()
{
    // Each has a rhythm of its own, by its place.
    float phase = worldOrigin.x;
    return 1.0 + 0.03 * sin(_Seconds * 9.0 + phase) + 0.02 * sin(_Seconds * 23.0 + phase * 1.7);
}
