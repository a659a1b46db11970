#pragma once
#include <string>
#include "engine/core/Frame.h"
#include "ui/dialogue/ConversationRevealModule.h"

namespace UI::Popups {

// The look of a tutorial text.
struct ConversationPopupTutorialStylesheet {
  engine::eFont FontAsset;
  float FontSize;  // units; reduced if the text doesn't fit
  bool operator==(const ConversationPopupTutorialStylesheet&) const = default;
};

// A panel for short tutorial texts. By default, its button ends the scripted sequence that has stopped the race for the lesson.
class ConversationPopupTutorialModule : public ConversationRevealModule {
 public:
  using Stylesheet = ConversationPopupTutorialStylesheet;

  // ---- changes to the current line. Each function returns the panel, so that calls can be chained.
  ConversationPopupTutorialModule* SetCopy(const std::string& copy);
  ConversationPopupTutorialModule* SetButtonCopy(const std::string& copy);                 // "": no button
  ConversationPopupTutorialModule* SetButtonCallback(engine::Callback<> onButtonPressed);  // replaces the default action
  ConversationPopupTutorialModule* SetButtonDelay(float delay);  // s from the panel's opening, in which the button ignores presses
  ConversationPopupTutorialModule* ApplyStylesheet(const Stylesheet& stylesheet);
  void OnButtonPressed();  // called by the panel's button

  void AnimateIn_Short() override { AnimateIn(); }
  void AtEnable() override { mEnabledTime = engine::Clock::realTime; }
  void Declare(engine::Declaration& d) override;

  // ---- not used by the game yet
  struct Stylesheets {  // for ApplyStylesheet
    static constexpr Stylesheet FirstTutorial{engine::eFont::Headline, 64};
    static constexpr Stylesheet ContextualHint{engine::eFont::Body, 40};
  };

 protected:
  void Initialize() override;

 private:
  Stylesheet m_DefaultStyleSheet{engine::eFont::Headline, 52};
  engine::Callback<> mButtonPressCallback;
  float mButtonDelay = 0;   // see SetButtonDelay
  double mEnabledTime = 0;  // when the panel opened, in s of real time
};

}  // namespace UI::Popups
