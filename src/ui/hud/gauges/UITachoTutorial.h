#pragma once
#include <vector>
#include "engine/animation/Tween.h"
#include "game/race/session/GameEvents.h"
#include "ui/dialogue/ConversationPopup.h"

namespace UI {

class UITacho;

// Explains the rev counter before the first race in which the player uses it: darkens everything except the needle, the green zone
// and its numbers, and swings the needle into the green zone. The race intro continues when the popup is closed.
class UITachoTutorial : public engine::Component {
 public:
  void StartTutorial();               // called by the event raceTachoTutorialStart
  void EndTutorial();                 // called when the popup is closed or the dial disappears
  void OnInstructionButtonPressed();  // ignored until the needle has arrived

  void AtCreation() override;
  void AtEnable() override;
  void AtDisable() override;
  void Declare(engine::Declaration& d) override;

 private:
  void OnHUDEvent(const EngineHUDEvent& event);
  engine::Routine RunTutorial();
  void DarkenRestOfDial();
  void OpenInstruction();

  engine::Ref<UITacho> mTacho;
  engine::Ref<engine::Graphic> m_Background;               // behind the dial
  std::vector<engine::Ref<engine::Graphic>> m_RestOfDial;  // parts of the dial that are darkened, except numbers
  std::vector<engine::Ref<engine::Graphic>> mDarkened;     // these parts, and the numbers outside the green zone
  float m_NeedleAccelerateTime = .5f;                      // time in s that the needle takes to reach the green zone
  float mBackgroundAlpha = 0;                              // as set in the template
  bool mActive = false;
  bool mCanCloseInstructionPopup = false;
  engine::Ref<engine::RunningRoutine> mTutorialCoroutine;
  engine::Ref<Popups::ConversationPopup> mInstructionPopup;
};

}  // namespace UI
