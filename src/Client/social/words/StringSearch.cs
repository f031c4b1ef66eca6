namespace Game;

/// <summary>A word that was found, and its position.</summary>
[ForScripts]
public readonly record struct StringSearchResult(int Index, string Keyword)
{
    public static StringSearchResult Empty { get; } = new(-1, "");
}

/// <summary>Finds many words in a text at once. It reads the text only once, however many words there are. Case matters.</summary>
[ForScripts]
public sealed class StringSearch
{
    TreeNode root = new(null, ' ');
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

    /// <summary>
    /// Returns the found words, ordered by where they end in the text. If several end at the same letter, the longest comes
    /// first.
    /// </summary>
    public StringSearchResult[] FindAll(string text)
    {
        var found = new List<StringSearchResult>();
        var node = root;
        for (int i = 0; i < text.Length; i++)
        {
            node = Next(node, text[i]);
            foreach (string word in node.Results)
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
            if (node.Results.Length > 0)
                return new StringSearchResult(i + 1 - node.Results[0].Length, node.Results[0]);
        }
        return StringSearchResult.Empty;
    }

    public bool ContainsAny(string text) => FindFirst(text).Index >= 0;

    /// <summary>Builds a tree of all prefixes. Each node also has the shorter words that it ends with.</summary>
    static TreeNode Build(string[] words)
    {
        var root = new TreeNode(null, ' ');
        foreach (string word in words.Where(word => word.Length > 0))
        {
            var node = root;
            foreach (char letter in word)
            {
                var next = node.GetTransition(letter);
                if (next == null)
                    node.AddTransition(next = new TreeNode(node, letter));
                node = next;
            }
            node.AddResult(word);
        }
        var waiting = new Queue<TreeNode>([root]);
        while (waiting.TryDequeue(out var node))
        {
            foreach (var child in node.Transitions)
            {
                child.Failure = node == root ? root : Next(node.Failure!, child.Char);
                foreach (string word in child.Failure.Results)
                    child.AddResult(word);
                waiting.Enqueue(child);
            }
        }
        return root;
    }

    static TreeNode Next(TreeNode node, char letter)
    {
        while (true)
        {
            if (node.GetTransition(letter) is { } next)
                return next;
            if (node.Failure == null)
                return node;
            node = node.Failure;
        }
    }

    /// <summary>A letter in the tree of all prefixes.</summary>
    /// <param name="parent">Null for the root.</param>
    [ForScripts]
    public sealed class TreeNode(TreeNode? parent, char letter)
    {
        /// <summary>The letters of <see cref="Transitions"/>, sorted.</summary>
        char[] letters = [];

        public char Char => letter;

        public TreeNode? Parent => parent;

        /// <summary>
        /// Where the search continues if the next letter doesn't match: the longest other prefix that this one ends with. Null for
        /// the root.
        /// </summary>
        public TreeNode? Failure { get; set; }

        public TreeNode[] Transitions { get; private set; } = [];

        /// <summary>The words that end here.</summary>
        public string[] Results { get; private set; } = [];

        public void AddResult(string result)
        {
            if (!Results.Contains(result))
                Results = [.. Results, result];
        }

        /// <summary>If there is already a node for this letter, the new one replaces it.</summary>
        public void AddTransition(TreeNode node)
        {
            int index = Array.BinarySearch(letters, node.Char);
            if (index >= 0)
            {
                Transitions[index] = node;
                return;
            }
            letters = [.. letters[..~index], node.Char, .. letters[~index..]];
            Transitions = [.. Transitions[..~index], node, .. Transitions[~index..]];
        }

        public TreeNode? GetTransition(char letter) =>
            Array.BinarySearch(letters, letter) is >= 0 and var index ? Transitions[index] : null;

        public bool ContainsTransition(char letter) => GetTransition(letter) != null;
    }
}
