#pragma once
#include "engine/core/Frame.h"
#include "ui/dialogue/ConversationRevealModule.h"

namespace UI::Popups {

// A few words of a lesson. Screens may change them, and what the button does; without that it lets the race go on.
class ConversationPopupTutorialModule : public ConversationRevealModule {
 public:
  ConversationPopupTutorialModule* SetCopy(const std::string& copy);
  ConversationPopupTutorialModule* SetButtonCopy(const std::string& copy);  // "": no button
  ConversationPopupTutorialModule* SetButtonCallback(engine::Callback<> onButtonPressed);
  ConversationPopupTutorialModule* SetButtonDelay(float delay);  // s from its appearance until it can be pressed
  void OnButtonPressed();

  void AnimateIn_Short() override { AnimateIn(); }
  void AtEnable() override { mEnabledTime = engine::Clock::realTime; }
  void Declare(engine::Declaration& d) override;

 protected:
  void Initialize() override;

 private:
  engine::Callback<> mButtonPressCallback;
  double mEnabledTime = 0;  // s of real time
  float mButtonDelay = 0;
};

}  // namespace UI::Popups
