#pragma once
#include "ui/dialogue/ConversationPopupFullModule.h"

class DMissionPanel;

namespace UI::Popups {

// The full-screen scene that introduces a mission or comments on its result, with the mission's colours, race mode and car
// restriction. The game doesn't open it by itself; ./play --demo talk:briefing shows it.
class ConversationPopupMissionModule : public ConversationPopupFullModule {
 public:
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void Initialize() override;
  void SetBackground() override;

 private:
  void ShowRaceMode();
  void ShowCarRestriction();
  void ShowCompleted();
  void SetButtonLabel();

  Row<DMissionPanel> panelSettings;  // background and colours; null if the mission has none of its own

  // ---- set by the template
  engine::Ref<engine::TextLabel> raceModeText;
  engine::Ref<engine::Image> raceModeIcon;
  engine::Ref<engine::SceneObject> carRestrictionContainer;
  engine::Ref<engine::TextLabel> carRestrictionText;
  engine::Ref<engine::SceneObject> completeContainer;  // shown after a victory
  engine::Ref<engine::Image> completeContainerGlow;
  engine::Ref<engine::TextLabel> buttonLabel;
};

}  // namespace UI::Popups
