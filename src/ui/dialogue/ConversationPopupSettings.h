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

// Options of a conversation. What a touch does:
//                       on the panel               beside it
//   by default          presses its buttons        reaches the screen behind
//   BlockClickThrough   continues the conversation, unless it hits a button
//   IgnoreInput         reaches the screen behind
struct ConversationPopupSettings {
  engine::Vector2 PanelOffset{0};  // units
  ConversationDarkenBackground DarkBackground = ConversationDarkenBackground::Default;
  ConversationButtonRule ButtonRule = ConversationButtonRule::Default;
  bool IgnoreInput = false;  // takes precedence over BlockClickThrough; other popups then cover this one
  bool BlockClickThrough = false;
  UIPopupBase::ClosedCallback OnClosed;
  std::optional<TutorialPopupSettings> TutorialSettings;  // element to point at

  // ---- without effect
  bool AllowModalClickToClose = true;  // ignored, since conversations can't be cancelled
};

// Options of a popup that only points at an element.
struct FingerPopupSettings {
  bool darkenBG = true;  // darkens everything except the target
  UIPopupBase::ClosedCallback closed;
  engine::Ref<engine::RectTransform> fingerTarget;  // a part of the target, if the finger shall point at that
  engine::Vector2 fingerOffset{0};                  // units
};

}  // namespace UI::Popups
