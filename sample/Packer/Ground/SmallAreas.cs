namespace Packer.Ground;

/// <summary>Removes islands and holes that are so small that they would look like dirt.</summary>
static class SmallAreas
{
    /// <param name="side">The width and height of the image.</param>
    /// <param name="minArea">In pixels.</param>
    public static void Sweep(bool[] inside, int side, int minArea)
    {
        var seen = new bool[inside.Length];
        var patch = new List<int>();
        for (int start = 0; start < inside.Length; start++)
        {
            if (seen[start])
                continue;
            bool touchesEdge = Gather(inside, seen, side, start, patch);
            if (patch.Count >= minArea || touchesEdge)
                continue;
            foreach (int at in patch)
                inside[at] = !inside[at];
        }
    }

    /// <summary>Collects all pixels that are connected to the start.</summary>
    /// <returns>Whether the area reaches the edge of the image.</returns>
    static bool Gather(bool[] inside, bool[] seen, int side, int start, List<int> patch)
    {
        patch.Clear();
        patch.Add(start);
        seen[start] = true;
        bool touchesEdge = false;
        for (int i = 0; i < patch.Count; i++)
        {
            int x = patch[i] % side;
            int y = patch[i] / side;
            touchesEdge |= x == 0 || y == 0 || x == side - 1 || y == side - 1;
            if (x > 0)
                Visit(patch[i] - 1);
            if (x < side - 1)
                Visit(patch[i] + 1);
            if (y > 0)
                Visit(patch[i] - side);
            if (y < side - 1)
                Visit(patch[i] + side);
        }
        return touchesEdge;

        void Visit(int at)
        {
            if (seen[at] || inside[at] != inside[start])
                return;
            seen[at] = true;
            patch.Add(at);
        }
    }
}
