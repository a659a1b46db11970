/*
 * Sets up a tutorial panel from its line, lets callers adjust it through chained setters, and
 * decides what a press of the button does. Initialize applies the default style and the line's
 * button text, so changes to these have to come after it. A callback or delay is kept when
 * Initialize runs again.
 */
#include "ui/dialogue/ConversationPopupTutorialModule.h"
#include "engine/core/Register.h"
#include "game/race/cinematics/ScriptedSequence.h"
#include "game/race/session/GameEngine.h"

using namespace engine;

namespace UI::Popups {

REGISTER(ConversationPopupTutorialModule);

void ConversationPopupTutorialModule::Declare(Declaration& d) {
  ConversationRevealModule::Declare(d);
  d.Field("font", m_DefaultStyleSheet.FontAsset);
  d.Field("fontSize", m_DefaultStyleSheet.FontSize);
  CALL(OnButtonPressed);
}

void ConversationPopupTutorialModule::Initialize() {
  ConversationRevealModule::Initialize();
  ApplyStylesheet(m_DefaultStyleSheet);
  SetButton(line.ButtonCopy());
}

ConversationPopupTutorialModule* ConversationPopupTutorialModule::SetCopy(const std::string& copy) {
  bodyText->SetText(copy);
  return this;
}

ConversationPopupTutorialModule* ConversationPopupTutorialModule::SetButtonCopy(const std::string& copy) {
  SetButton(copy);
  return this;
}

ConversationPopupTutorialModule* ConversationPopupTutorialModule::SetButtonCallback(Callback<> onButtonPressed) {
  mButtonPressCallback = std::move(onButtonPressed);
  return this;
}

ConversationPopupTutorialModule* ConversationPopupTutorialModule::SetButtonDelay(float delay) {
  mButtonDelay = delay;
  return this;
}

ConversationPopupTutorialModule* ConversationPopupTutorialModule::ApplyStylesheet(const Stylesheet& stylesheet) {
  bodyText->SetFont(stylesheet.FontAsset);
  bodyText->SetFontSize(stylesheet.FontSize);
  return this;
}

void ConversationPopupTutorialModule::OnButtonPressed() {
  // Measured in real time, so the delay also runs out while the race stands still. With a delay of
  // 1.5, a press after 1 s is ignored, while one after 1.6 s counts and lifts the delay.
  const double openDuration = Clock::realTime - mEnabledTime;
  if (openDuration < mButtonDelay) return;
  mButtonDelay = 0;  // the delay applies only to the first press
  if (mButtonPressCallback) return mButtonPressCallback();
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // Without a race or a running scripted sequence, the press has no effect.
  if (race && race->CurrentScriptedSequence()) race->CurrentScriptedSequence()->Expire();
}

}  // namespace UI::Popups
