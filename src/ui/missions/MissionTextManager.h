#pragma once
#include <any>
#include <string>
#include "toolkit/widgets/RotatingTexts.h"

namespace UI::Home {

// The texts on the button to the missions. They tell how many rewards the player can claim. Without rewards, they promise gold, and
// alternate with a text about new missions if there are any.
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
  void TweenAlertElement();  // lets the number of rewards bounce again and again
  engine::Ref<RaceModuleButtonText> earnGold;
  engine::Ref<RaceModuleButtonText> newMissions;
  engine::Ref<RaceModuleButtonText> claim;
  engine::Ref<engine::RectTransform> claimCountContainer;
  engine::Ref<engine::TextLabel> claimCountLabel;
  engine::Ref<engine::SceneObject> sheenBorderContainer;  // glitters while there are rewards to claim
};

}  // namespace UI::Home
