#pragma once
#include <algorithm>
#include <string>
#include "game/data/sheets/ui/TutorialPopup.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

// Base of tests that open conversations. Their lines are those of the tutorials.
struct Conversation : Interface {
  static auto& Rows() { return Data_UI::TutorialPopup(); }
  static std::string BodyOf(engine::Ref<UI::Popups::ConversationPopup> popup) {
    return popup->currentPanel->object->FindDescendant("Body")->Get<engine::TextLabel>()->Text();
  }
  UIPopupBase::ClosedCallback CountClosing() {  // returns a callback that counts in closedCount
    return {popups.Get(), [this](engine::Ref<UIPopupBase>) { ++closedCount; }};
  }
  // Returns the highest opacity of all dark backgrounds on the screen; 0 without one.
  static float BackgroundOpacity() {
    float highest = 0;
    for (const engine::Ref<engine::Image>& image : engine::SceneObject::AllInScenes<engine::Image>()) {
      if (image->object->name != "BackgroundImage") continue;
      float alpha = image->Alpha();
      // The groups around the image make it more transparent.
      for (engine::SceneObject* at = image->object; at; at = at->Parent().Get())
        if (const engine::Ref<engine::CanvasGroup> group = at->Get<engine::CanvasGroup>()) alpha *= group->Alpha();
      highest = std::max(highest, alpha);
    }
    return highest;
  }
  static float LowestBackgroundOpacityWithin(double seconds) {
    float lowest = 1;
    for (; seconds > 0; seconds -= world::frameTime) {
      world::Frames();
      lowest = std::min(lowest, BackgroundOpacity());
    }
    return lowest;
  }
  void TapAnywhere() { Tap({540, 300}); }  // beside the panel and its button

  int closedCount = 0;
};
