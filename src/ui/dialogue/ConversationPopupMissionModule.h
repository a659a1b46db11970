#pragma once
#include "ui/dialogue/ConversationPopupFullModule.h"

class DMissionPanel;

namespace UI::Popups {

// The scene in which somebody explains a mission, or says how it went: in the mission's colours, with its kind of race and the cars
// that it asks for. No conversation opens it by itself; ./play --demo talk:briefing shows it.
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

  Row<DMissionPanel> panelSettings;  // none: the mission has no colours of its own
  engine::Ref<engine::TextLabel> buttonLabel, raceModeText, carRestrictionText;
  engine::Ref<engine::Image> raceModeIcon, completeContainerGlow;
  engine::Ref<engine::SceneObject> carRestrictionContainer, completeContainer;
};

}  // namespace UI::Popups
