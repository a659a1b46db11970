#pragma once
#include <string>
#include "game/data/dialogue/DDialogue.h"
#include "game/data/missions/DMissionPanel.h"

// A line that a character says about a mission.
class DMissionDialogue : public DDialogue {
 public:
  ENUM_IN_CLASS(eRelationship, Unfamiliar, Familiar, Friends)

  bool isBasic = false;  // shows the story's introduction instead of a dossier
  Row<DMissionPanel> missionPanelOverride;
  std::string dossierId;  // the dossier that the line shows: the file on a character
  eRelationship relationship = eRelationship::Unfamiliar;

  DMissionDialogue() = default;
  DMissionDialogue(const std::string& dossierId, bool isBasic) : isBasic(isBasic), dossierId(dossierId) {}
  Row<DDialogue> FindDialogue(const std::string& id) const override;
};
