#pragma once
#include "engine/animation/Tween.h"
#include "game/race/session/GameEvents.h"
#include "ui/dialogue/ConversationPopup.h"

namespace UI {

class UITacho;

// Explains the dial of the launch before the player's first one: all goes dark but the needle, the green zone and its numbers, the
// needle swings into the green, and the race's intro goes on when the words are closed.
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
  void DarkenRestOfDial();
  void OpenInstruction();

  engine::Ref<UITacho> mTacho;
  engine::Ref<engine::Graphic> m_Background;               // behind the dial
  std::vector<engine::Ref<engine::Graphic>> m_RestOfDial;  // without its numbers
  std::vector<engine::Ref<engine::Graphic>> mDarkened;     // with those outside the green
  float m_NeedleAccelerateTime = .5f;                      // s
  float mBackgroundAlpha = 0;                              // as designed
  bool mActive = false, mCanCloseInstructionPopup = false;
  engine::Ref<engine::RunningRoutine> mTutorialCoroutine;
  engine::Ref<Popups::ConversationPopup> mInstructionPopup;
};

}  // namespace UI
