#pragma once
#include <string>
#include "game/data/dialogue/DDialogue.h"
#include "game/data/missions/DMissionPanel.h"

// A line that a character says about a mission.
class DMissionDialogue : public DDialogue {
 public:
  ENUM_IN_CLASS(eRelationship, Unfamiliar, Familiar, Friends)  // how well the player knows the character

  eRelationship relationship = eRelationship::Unfamiliar;  // the line is meant for this relationship: see DMissionDialogueSet
  Row<DMissionPanel> missionPanelOverride;                 // look of the popup; null: that of the mission

  // A line can show a dossier: a card with facts about a character.
  std::string dossierId;  // the ids of its texts in the sheet DossierCopy begin with this; "": no dossier
  bool isBasic = false;   // true: shows the dossier on the villain Brakmor, which isn't in that sheet; dossierId can be any text

  DMissionDialogue() = default;
  DMissionDialogue(const std::string& dossierId, bool isBasic) : dossierId(dossierId), isBasic(isBasic) {}
  Row<DDialogue> FindDialogue(const std::string& id) const override;
};
