#pragma once
#include <string>
#include "game/data/dialogue/DDialogue.h"
#include "game/data/missions/DMissionPanel.h"

// A line that a character says about a mission.
class DMissionDialogue : public DDialogue {
 public:
  ENUM_IN_CLASS(eRelationship, Unfamiliar, Familiar, Friends)

  std::string dossierId;                    // id of the file on a character (dossier) that is shown with the line; "": none
  bool isBasic = false;                     // shows the introduction to the story instead of the dossier
  Row<DMissionPanel> missionPanelOverride;  // look of the popup; null: that of the mission
  eRelationship relationship = eRelationship::Unfamiliar;  // how well the player knows the character: see DMissionDialogueSet

  DMissionDialogue() = default;
  DMissionDialogue(const std::string& dossierId, bool isBasic) : dossierId(dossierId), isBasic(isBasic) {}
  // Returns the line with this id, such as nextConvo; null if there is none.
  Row<DDialogue> FindDialogue(const std::string& id) const override;
};
