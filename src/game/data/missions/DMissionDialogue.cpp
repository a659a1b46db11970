/*
 * Looks up the follow-up line by its id in the sheet MissionDialogue.
 */
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/missions/MissionDialogue.h"

Row<DDialogue> DMissionDialogue::FindDialogue(const std::string& id) const { return Data_Missions::MissionDialogue().Item(id); }
