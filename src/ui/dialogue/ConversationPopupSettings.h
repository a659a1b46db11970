#pragma once
#include <optional>
#include "toolkit/framework/UIPopupBase.h"
#include "ui/dialogue/TargetPointer.h"

namespace UI::Popups {

ENUM(ConversationDarkenBackground, Default, On, Off);  // Default: as defined by the line

// When a dark panel has a button:
//   Default           if the line defines one
//   OnlyIfMultiConvo  if the line defines one, or the conversation has several lines
ENUM(ConversationButtonRule, Default, Never, Always, OnlyIfMultiConvo);

// Options of a conversation. By default, the panel takes touches, and touches beside it reach the screen behind.
struct ConversationPopupSettings {
  engine::Vector2 PanelOffset{0};  // units
  ConversationDarkenBackground DarkBackground = ConversationDarkenBackground::Default;
  ConversationButtonRule ButtonRule = ConversationButtonRule::Default;
  bool IgnoreInput = false;        // all touches reach the screen behind, even those on the panel; other popups cover this one
  bool BlockClickThrough = false;  // a touch anywhere continues the conversation, unless IgnoreInput is set
  UIPopupBase::ClosedCallback OnClosed;
  std::optional<TutorialPopupSettings> TutorialSettings;  // element to point at

  // ---- without effect
  bool AllowModalClickToClose = true;  // lets a touch beside the panel act like the back key, which conversations ignore
};

// Options of a popup that only points at an element.
struct FingerPopupSettings {
  bool darkenBG = true;  // everything but the target
  UIPopupBase::ClosedCallback closed;
  engine::Ref<engine::RectTransform> fingerTarget;  // a part of the target, if the finger shall point at that
  engine::Vector2 fingerOffset{0};                  // units
};

}  // namespace UI::Popups
