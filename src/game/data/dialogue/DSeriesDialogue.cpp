#include "game/data/dialogue/DSeriesDialogue.h"
#include "game/data/sheets/ui/SeriesDialogue.h"

Row<DSeriesDialogue> DSeriesDialogue::Find(const std::string& id) { return Data_UI::SeriesDialogue().Item(id); }
