#pragma once
#include "toolkit/widgets/RotatingTexts.h"

namespace UI::Home {

// What the way to the missions promises: things to claim and how many they are; else gold to earn and, if there are any, new
// missions, in turn.
class MissionTextManager : public RotatingTextManager {
 public:
  void Init(const std::any&) override { UpdateStates(); }
  void UpdateStates() override;  // as the profile says
  void ResetUI();                // nothing to tell
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  static int CountClaimable();
  void Add(engine::Ref<RaceModuleButtonText> text, const std::string& words);
  void TweenAlertElement();
  engine::Ref<RaceModuleButtonText> earnGold, newMissions, claim;
  engine::Ref<engine::RectTransform> claimCountContainer;
  engine::Ref<engine::TextLabel> claimCountLabel;
  engine::Ref<engine::SceneObject> sheenBorderContainer;
};

}  // namespace UI::Home
