#include "game/data/dialogue/DSeriesDialogue.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/SeriesDialogue.h"

Row<DStoryCharacter> DDialogue::Character() const { return Data_UI::Character().Item(storyCharacter); }

Row<DSeriesDialogue> DSeriesDialogue::Find(const std::string& id) {
  return id.empty() ? nullptr : Data_UI::SeriesDialogue().Item(id).Get();
}
