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

    /// <summary>In the order in which they end, and of those that end together the longest first.</summary>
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

    /// <summary>A tree of all beginnings. Each knows all words that it ends with, too.</summary>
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

    /// <summary>A letter of words that begin alike. Together they are a tree of all beginnings.</summary>
    /// <param name="parent">None: it is the tree's root, and stands for no letter.</param>
    [ForScripts]
    public sealed class TreeNode(TreeNode? parent, char letter)
    {
        /// <summary>Of <see cref="Transitions"/>, in their order.</summary>
        char[] letters = [];

        public char Char => letter;

        public TreeNode? Parent => parent;

        /// <summary>Where to go on when no word goes on here: the longest other beginning that this one ends with. The root has none.</summary>
        public TreeNode? Failure { get; set; }

        public TreeNode[] Transitions { get; private set; } = [];

        /// <summary>The words that end here, each once.</summary>
        public string[] Results { get; private set; } = [];

        public void AddResult(string result)
        {
            if (!Results.Contains(result))
                Results = [.. Results, result];
        }

        /// <summary>Takes the place of one with the same letter.</summary>
        public void AddTransition(TreeNode node)
        {
            int place = Array.BinarySearch(letters, node.Char);
            if (place >= 0)
            {
                Transitions[place] = node;
                return;
            }
            letters = [.. letters[..~place], node.Char, .. letters[~place..]];
            Transitions = [.. Transitions[..~place], node, .. Transitions[~place..]];
        }

        public TreeNode? GetTransition(char letter) =>
            Array.BinarySearch(letters, letter) is >= 0 and var place ? Transitions[place] : null;

        public bool ContainsTransition(char letter) => GetTransition(letter) != null;
    }
}
