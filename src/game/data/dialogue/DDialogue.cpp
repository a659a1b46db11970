#include "game/data/dialogue/DDialogue.h"
#include "game/data/sheets/ui/Character.h"

Row<DStoryCharacter> DDialogue::Character() const { return Data_UI::Character().Item(storyCharacter); }
