#pragma once
#include <string>
#include "engine/interface/Graphics.h"

// A result of the race with its heading: position, time or score. Icons beside it tell what it means for the player.
class RaceResult : public engine::Component {
 public:
  void SetText(const std::string& text) { value->SetText(text); }
  void SetColor(engine::Color color) { value->SetColor(color); }
  void SetTextAndColorBasedOnSuccess(const std::string& text, bool win);
  void SetWin(bool win) {
    SetVisibilityForGreenTick(win);
    SetVisibilityForRedCross(!win);
  }
  void SetVisibilityForRedCross(bool visible) { redCross->object->SetActive(visible); }
  void SetVisibilityForGreenTick(bool visible) { greenTick->object->SetActive(visible); }
  void SetVisibilityForBestPB(bool visible) { bestPB->object->SetActive(visible); }

  void AtLoaded() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::TextLabel> value;
  engine::Ref<engine::Image> greenTick;
  engine::Ref<engine::Image> redCross;
  engine::Ref<engine::Image> bestPB;  // a cup for a personal best
};
