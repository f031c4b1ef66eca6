/*
 * Turns the list of config tables into three C# sources. Lookups has a class per table that reads
 * its rows and finds their keys, Getters has the methods of DBManager that fetch a row or a whole
 * table through those classes, and Registration ties an id to the parser of each table. The names
 * in all three come from the same Table properties, so they have to be compiled together. Tables
 * without a schema appear in Lookups alone, as empty classes.
 */
namespace Bindings;

/// <summary>Generates the classes, ids and getters of all config tables.</summary>
sealed class TableCode(Table[] tables)
{
    /// <summary>Tables that have neither a schema nor a file. Scripts may still use their names.</summary>
    static readonly string[] emptyTables =
    [
        "Resaaa", "Resachivement", "Resaction", "Resbuff_new", "Rescharpter", "Rescreature_target", "Rescreature_template_new",
        "Resddryable", "Resdiamondshop", "Reseffect", "Resgiudeinteract", "Resguildwindow", "Reshomeareaset", "Resingredients",
        "Resitem_edible", "Reslevelrule", "Reslive_level", "ResMapEdiror_prefablist", "Resmod_affix", "Resmod_affix_dictionary",
        "Resmonster_template", "Resnoobs", "Resnpc_chatter_text", "ResPetsCombat", "ResPetsScience", "ResPetsSpawner",
        "Resphalanx_reward", "ResPoToExcel", "Resprefab_anim", "Resrandomprefabs", "Resrecipeforworld", "Resresource_template_new",
        "Resroguelike_monster_spawn", "Resrogulike_spawner", "Ressanityaura", "Resskill_Carrier", "Resskin", "Ressleeper",
        "Resspawner", "Resstatusbuff", "Ressurvivalmaster_introduce", "Restrade_gold", "Restranscript_dungeon", "Reswalls",
        "Resweapon_plug_in", "Resweapon_plug_in_group", "Resweapon_plugin", "Resweapon_plugin_group", "Resworld_config",
    ];

    /// <summary>
    /// Each arm calls its getter only when the name matches, so asking for one table doesn't touch
    /// the others. The names are those of the list messages: a row Item is found as "ItemList".
    /// </summary>
    public string Getters() => $$"""
        #nullable enable
        using PallixResource;

        namespace Game;

        public sealed partial class DBManager
        {
            /// <summary>All rows of a table by key. Null if there is no such table.</summary>
            public Dictionary<object, object>? GetResDBList(string? name) => name switch
            {
        {{Each(table => $"        \"{table.List}\" => Get{table.List}().dictTable,")}}
                _ => null,
            };
        {{Each(Getters)}}
        }

        """;

    /// <summary>
    /// The empty tables are joined separately because Each goes through the tables of the schema
    /// only.
    /// </summary>
    public string Lookups() => $$"""
        #nullable enable
        using Game;
        using Google.Protobuf;

        namespace PallixResource;
        {{Each(Lookup)}}
        {{string.Join('\n', emptyTables.Select(EmptyLookup))}}

        """;

    /// <summary>
    /// The id of a row Item is the constant ItemList with the value
    /// "PallixResourceStructID.ItemList", and RegisterCmd maps it to ItemList.Parser.
    /// </summary>
    public string Registration() => $$"""
        #nullable enable
        using PallixResource;

        namespace Game;

        /// <summary>The ids of all config tables.</summary>
        public static class PallixResourceStructID
        {
        {{Each(table => $"    public const string {table.List} = \"PallixResourceStructID.{table.List}\";")}}
        }

        /// <summary>Registers all config tables.</summary>
        public static class DBResourceMessageRegister
        {
            public static void RegisterCmd(DBResourceMessageMap map)
            {
        {{Each(table => $"        map.RegisterCmd(PallixResourceStructID.{table.List}, {table.List}.Parser);")}}
            }
        }

        """;

    string Each(Func<Table, string> write) => string.Join('\n', tables.Select(write));

    /// <summary>
    /// A row Item gets GetItem(key), which returns one row or null, and GetItemList(), which
    /// returns its lookup.
    /// </summary>
    static string Getters(Table table) => $$"""

            public {{table.Row}}? Get{{table.Row}}(object param0) =>
                ({{table.Row}}?)DBResourceSys.Getinstance().GetEntry<{{table.Lookup}}, {{table.List}}>(param0);

            public {{table.Lookup}} Get{{table.List}}() =>
                DBResourceSys.Getinstance().GetTable<{{table.Lookup}}, {{table.List}}>();
        """;

    /// <summary>
    /// The parameters must keep the names "row" and "number", because Table.Key is an expression
    /// that uses them, such as "(long)row.Id". Keys are either strings or longs: the cast matters
    /// since they are boxed, and a boxed int doesn't equal a boxed long of the same value.
    /// </summary>
    static string Lookup(Table table) => $$"""

        public sealed partial class {{table.Lookup}} : ResTable<{{table.Row}}>
        {
            protected override IEnumerable<{{table.Row}}> RowsOf(IMessage list) => (({{table.List}})list).List;

            protected override object KeyOf({{table.Row}} row, long number) => {{table.Key}};
        }
        """;

    /// <summary>
    /// Fill does nothing, so the table stays without rows. If a table gets a schema, its name must
    /// leave emptyTables, or Lookups would define its ListImp class twice.
    /// </summary>
    static string EmptyLookup(string row) => $$"""

        public sealed class {{row}};

        public sealed class {{row}}ListImp : ResDBBaseClass
        {
            internal override void Fill(IMessage list) { }
        }
        """;
}
