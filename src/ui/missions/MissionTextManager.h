#pragma once
#include <any>
#include <string>
#include "toolkit/widgets/RotatingTexts.h"

namespace UI::Home {

// The texts on the button to the missions: the number of rewards to claim; if there are none, the gold to earn, alternating with
// new missions if there are any.
class MissionTextManager : public RotatingTextManager {
 public:
  void Init(const std::any&) override { UpdateStates(); }
  void UpdateStates() override;  // reads the profile
  void ResetUI();                // hides all texts
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  static int CountClaimable();
  void AddText(engine::Ref<RaceModuleButtonText> text, const std::string& copy);
  void TweenAlertElement();
  engine::Ref<RaceModuleButtonText> earnGold;
  engine::Ref<RaceModuleButtonText> newMissions;
  engine::Ref<RaceModuleButtonText> claim;
  engine::Ref<engine::RectTransform> claimCountContainer;
  engine::Ref<engine::TextLabel> claimCountLabel;
  engine::Ref<engine::SceneObject> sheenBorderContainer;
};

}  // namespace UI::Home
