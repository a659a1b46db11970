#pragma once
#include <algorithm>
#include <string>
#include "game/data/sheets/ui/TutorialPopup.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

// Base of tests that open conversations. Their lines are those of the tutorials.
struct Conversation : Interface {
  // Closes the popups, since they may show lines that belong to the test.
  void TearDown() override {
    Interface::TearDown();
    UIPopupManager::CloseAllActivePopups();
  }

  static auto& Rows() { return Data_UI::TutorialPopup(); }
  static void AwaitPanel() { world::Play(1.5); }  // until all parts of a panel have appeared, and it takes touches
  static void TapAnywhere() { Tap({540, 300}); }  // beside the panel and its button
  static std::string BodyOf(engine::Ref<UI::Popups::ConversationPopup> popup) {
    return TextOf(popup->currentPanel->object, "Body");
  }

  // ---- the callback of popups
  int closedCount = 0;
  // Returns a callback that counts in closedCount.
  UIPopupBase::ClosedCallback CountClosing() {
    return {popups.Get(), [this](engine::Ref<UIPopupBase>) { ++closedCount; }};
  }

  // ---- the dark background
  // Returns the highest opacity of all dark backgrounds on the screen; 0 without one.
  static float BackgroundOpacity() {
    float highest = 0;
    for (const engine::Ref<engine::Image>& image : engine::SceneObject::AllInScenes<engine::Image>())
      if (image->object->name == "BackgroundImage")
        highest = std::max(highest, image->Alpha() * engine::InheritedAlpha(image->object));
    return highest;
  }
  static float LowestBackgroundOpacityWithin(double seconds) {
    float lowest = 1;
    for (double time = 0; time < seconds; time += world::frameTime) {
      world::Frames();
      lowest = std::min(lowest, BackgroundOpacity());
    }
    return lowest;
  }
};
