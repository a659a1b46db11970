#pragma once
#include "engine/animation/Tween.h"
#include "race/session/GameEvents.h"
#include "ui/dialogue/ConversationPopup.h"

namespace UI {

class UITacho;

// Explains the dial of the launch before the player's first one: everything around it goes dark, the needle swings into the green,
// and the race's intro goes on when the words are closed.
class UITachoTutorial : public engine::Component {
 public:
  void StartTutorial();
  void EndTutorial();
  void OnInstructionButtonPressed();  // not before the needle has arrived

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnHUDEvent(const EngineHUDEvent& event);
  engine::Routine Instruct();
  void OpenInstruction();

  engine::Ref<UITacho> mTacho;
  engine::Ref<engine::Graphic> m_Background;  // behind the dial
  float m_NeedleAccelerateTime = .5f;         // s
  float mBackgroundAlpha = 0;                 // as designed
  bool mActive = false, mCanCloseInstructionPopup = false;
  engine::Ref<engine::RunningRoutine> mTutorialCoroutine;
  engine::Ref<Popups::ConversationPopup> mInstructionPopup;
};

}  // namespace UI
