#pragma once
#include <string>
#include "engine/interface/Graphics.h"

// A result of the race with its heading: position, time or score.
class RaceResult : public engine::Component {
 public:
  void SetText(const std::string& text) { value->SetText(text); }
  void SetColor(engine::Color color) { value->SetColor(color); }
  void SetTextAndColorBasedOnSuccess(const std::string& text, bool win);
  void SetWin(bool win) {
    SetVisibilityForGreenTick(win);
    SetVisibilityForRedCross(!win);
  }
  void SetVisibilityForRedCross(bool visible) { Show(redCross, visible); }
  void SetVisibilityForGreenTick(bool visible) { Show(greenTick, visible); }
  void SetVisibilityForBestPB(bool visible) { Show(bestPB, visible); }  // personal best

  void AtLoaded() override;
  void Declare(engine::Declaration& d) override;

 private:
  static void Show(engine::Ref<engine::Image> icon, bool visible) {
    if (icon) icon->object->SetActive(visible);
  }
  engine::Ref<engine::TextLabel> value;
  engine::Ref<engine::Image> greenTick;
  engine::Ref<engine::Image> redCross;
  engine::Ref<engine::Image> bestPB;
};
