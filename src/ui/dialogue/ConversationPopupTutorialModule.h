#pragma once
#include <string>
#include "engine/core/Frame.h"
#include "ui/dialogue/ConversationRevealModule.h"

namespace UI::Popups {

// The font of a tutorial text.
struct ConversationPopupTutorialStylesheet {
  engine::eFont FontAsset;
  float FontSize;  // units; reduced if the text doesn't fit
  bool operator==(const ConversationPopupTutorialStylesheet&) const = default;
};

// A panel for short tutorial texts. Screens can change the text and what the button does; by default it ends the scripted sequence
// that has stopped the race for the lesson.
class ConversationPopupTutorialModule : public ConversationRevealModule {
 public:
  using Stylesheet = ConversationPopupTutorialStylesheet;
  // These return the panel, for chains of calls.
  ConversationPopupTutorialModule* SetCopy(const std::string& copy);
  ConversationPopupTutorialModule* SetButtonCopy(const std::string& copy);  // "": no button
  ConversationPopupTutorialModule* SetButtonCallback(engine::Callback<> onButtonPressed);
  ConversationPopupTutorialModule* SetButtonDelay(float delay);  // time in s until the button can be pressed
  // Changes the panel's style until the next line.
  ConversationPopupTutorialModule* ApplyStylesheet(const Stylesheet& stylesheet);
  void OnButtonPressed();  // without effect until the delay is over

  void AnimateIn_Short() override { AnimateIn(); }
  void AtEnable() override { mEnabledTime = engine::Clock::realTime; }
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet, for ApplyStylesheet
  struct Stylesheets {
    static constexpr Stylesheet FirstTutorial{engine::eFont::Headline, 64};
    static constexpr Stylesheet ContextualHint{engine::eFont::Body, 40};
  };

 protected:
  void Initialize() override;

 private:
  Stylesheet m_DefaultStyleSheet{engine::eFont::Headline, 52};
  engine::Callback<> mButtonPressCallback;
  double mEnabledTime = 0;  // s of real time
  float mButtonDelay = 0;
};

}  // namespace UI::Popups
