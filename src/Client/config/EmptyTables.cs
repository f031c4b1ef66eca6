using Game;
using Google.Protobuf;

namespace PallixResource;

// There are no files for these tables. Scripts may still use their names.

public sealed class Resaaa;

public sealed class ResPoToExcel;

public sealed class Resrecipeforworld;

public sealed class Resingredients;

public sealed class Resitem_edible;

public sealed class Resddryable;

public sealed class Restranscript_dungeon;

public sealed class Resrogulike_spawner;

public abstract class EmptyTable : ResDBBaseClass
{
    internal override void Fill(IMessage list) { }
}

public sealed class ResaaaListImp : EmptyTable;

public sealed class ResPoToExcelListImp : EmptyTable;

public sealed class ResrecipeforworldListImp : EmptyTable;

public sealed class ResingredientsListImp : EmptyTable;

public sealed class Resitem_edibleListImp : EmptyTable;

public sealed class ResddryableListImp : EmptyTable;

public sealed class Restranscript_dungeonListImp : EmptyTable;

public sealed class Resrogulike_spawnerListImp : EmptyTable;
