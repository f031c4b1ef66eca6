namespace Game;

/// <summary>A word that was found, and where it begins.</summary>
[ForScripts]
public readonly record struct StringSearchResult(int Index, string Keyword)
{
    public static StringSearchResult Empty { get; } = new(-1, "");
}

/// <summary>
/// Finds many words in a text at once: it goes through the text once, however many there are. Letters have to be the same ones.
/// </summary>
[ForScripts]
public sealed class StringSearch
{
    Node root = new([]);
    string[] keywords = [];

    public StringSearch()
    {
    }

    public StringSearch(string[] keywords) => Keywords = keywords;

    public string[] Keywords
    {
        get => keywords;
        set
        {
            keywords = value;
            root = Build(value);
        }
    }

    /// <summary>In the order in which they end, and of those that end together the longest first.</summary>
    public StringSearchResult[] FindAll(string text)
    {
        var found = new List<StringSearchResult>();
        var node = root;
        for (int i = 0; i < text.Length; i++)
        {
            node = Next(node, text[i]);
            foreach (string word in node.Words)
                found.Add(new StringSearchResult(i + 1 - word.Length, word));
        }
        return [.. found];
    }

    public StringSearchResult FindFirst(string text)
    {
        var node = root;
        for (int i = 0; i < text.Length; i++)
        {
            node = Next(node, text[i]);
            if (node.Words.Length > 0)
                return new StringSearchResult(i + 1 - node.Words[0].Length, node.Words[0]);
        }
        return StringSearchResult.Empty;
    }

    public bool ContainsAny(string text) => FindFirst(text).Index >= 0;

    /// <summary>A tree of all beginnings of words. Each knows the longest other one that it ends with.</summary>
    static Node Build(string[] words)
    {
        var root = new Branch();
        foreach (string word in words.Where(word => word.Length > 0).Distinct())
        {
            var branch = root;
            foreach (char letter in word)
            {
                if (!branch.Next.TryGetValue(letter, out var next))
                    branch.Next[letter] = next = new Branch();
                branch = next;
            }
            branch.Word = word;
        }
        var top = root.Grow();
        var waiting = new Queue<Node>([top]);
        while (waiting.TryDequeue(out var node))
        {
            for (int i = 0; i < node.Keys.Length; i++)
            {
                var child = node.Next[i];
                if (node != top)
                    child.Failure = Next(node.Failure!, node.Keys[i]);
                else
                    child.Failure = top;
                child.Words = [.. child.Words, .. child.Failure.Words];
                waiting.Enqueue(child);
            }
        }
        return top;
    }

    static Node Next(Node node, char letter)
    {
        while (true)
        {
            int place = Array.BinarySearch(node.Keys, letter);
            if (place >= 0)
                return node.Next[place];
            if (node.Failure == null)
                return node;
            node = node.Failure;
        }
    }

    /// <summary>While words are added.</summary>
    sealed class Branch
    {
        public SortedDictionary<char, Branch> Next { get; } = [];

        public string? Word { get; set; }

        public Node Grow() => new([.. Next.Keys])
        {
            Next = [.. Next.Values.Select(next => next.Grow())], Words = Word == null ? [] : [Word],
        };
    }

    sealed class Node(char[] keys)
    {
        /// <summary>In their order, each with its node in <see cref="Next"/>.</summary>
        public char[] Keys => keys;

        public Node[] Next { get; init; } = [];

        /// <summary>Those that end here.</summary>
        public string[] Words { get; set; } = [];

        /// <summary>Where to go on when no word goes on here; the root has none.</summary>
        public Node? Failure { get; set; }
    }
}
