#include "ui/results/RaceResult.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/UIColors.h"

using namespace engine;

REGISTER(RaceResult);

void RaceResult::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(value);
  FIELD(greenTick);
  FIELD(redCross);
  FIELD(bestPB);
}

// Hides the icons before the results are set up. AtCreation would be too late: it waits until the object is active.
void RaceResult::AtLoaded() {
  for (auto& icon : {greenTick, redCross, bestPB}) icon->object->SetActive(false);
}

void RaceResult::SetTextAndColorBasedOnSuccess(const std::string& text, bool win) {
  SetText(text);
  SetColor(win ? UIColors::Font_Green : UIColors::Font_Red);
}
