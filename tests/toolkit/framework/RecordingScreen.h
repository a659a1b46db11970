#pragma once
#include <any>
#include <string>
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "toolkit/framework/UIScreenBase.h"

// An empty screen that replaces the real screens in tests. It records which screens were opened, and with which history tag.
// Each test program needs REGISTER(RecordingScreen) in one of its files.
class RecordingScreen : public UIScreenBase {
 public:
  static inline std::string log;  // "HomeScreen(tag) …"
  static inline bool isRace;      // whether the Game screen shows a race, in which keys drive the car

  // Replaces the templates of the real screens, and resets the variables above.
  static void ReplaceScreens() {
    log.clear();
    isRace = false;
    for (const std::string name : {"Loading", "Startup", "Home", "Game", "GameEnd", "Rewards", "UserStart", "UpdatingContent"})
      engine::Templates::SetText("screens/" + name + "Screen",
          R"({ "rect": "fill", "CanvasGroup": {}, "RecordingScreen": { "screenType": ")" + name + R"(" } })");
  }

  std::string tag;  // this screen's history tag, with which the back key opens it again
  std::any GetHistoryTag() override { return tag; }
  void ParseHistoryTag(const std::any& openedWith) override {
    const auto* text = std::any_cast<std::string>(&openedWith);  // the tags of the real screens have other types
    log += object->name + "(" + (text ? *text : "") + ") ";
  }
  bool TakesKeys() const override { return isRace && ScreenType() == UIScreenType::Game; }
};
