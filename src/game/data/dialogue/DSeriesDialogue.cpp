#include "game/data/dialogue/DSeriesDialogue.h"
#include "game/data/sheets/ui/SeriesDialogue.h"

Row<DSeriesDialogue> DSeriesDialogue::Find(const std::string& id) {
  return id.empty() ? nullptr : Data_UI::SeriesDialogue().Item(id).Get();
}
