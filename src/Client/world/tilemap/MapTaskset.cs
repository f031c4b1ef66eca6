namespace Game;

/// <summary>The tasks of a generated level. These are groups of rooms, not quests: see <see cref="MapTask"/>.</summary>
public sealed class MapTaskset
{
    public MapTaskset() { }

    public MapTaskset(string taskset, List<string> tasks) => (this.taskset, this.tasks) = (taskset, tasks);

    public string taskset { get; set; } = "";

    public string location { get; set; } = "forest";

    public List<string> tasks { get; set; } = [];

    public int numoptionaltasks { get; set; } = 5;

    public List<string> optionaltasks { get; set; } = [];

    public string valid_start_tasks { get; set; } = "";

    public List<Set_Pieces> set_pieces { get; set; } = [];

    public sealed class Set_Pieces
    {
        public string name { get; set; } = "";

        public int count { get; set; }

        public List<string> tasks { get; set; } = [];
    }
}
