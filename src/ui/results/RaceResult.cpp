#include "ui/results/RaceResult.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/UIColors.h"

using namespace engine;

REGISTER(RaceResult);

void RaceResult::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(value);
  OPTIONAL(greenTick);
  OPTIONAL(redCross);
  OPTIONAL(bestPB);
}

// Runs before the results are set up, unlike AtCreation, which waits until the object is active.
void RaceResult::AtLoaded() {
  for (auto& icon : {greenTick, redCross, bestPB}) Show(icon, false);
}

void RaceResult::SetTextAndColorBasedOnSuccess(const std::string& text, bool win) {
  SetText(text);
  SetColor(win ? UIColors::Font_Green : UIColors::Font_Red);
}
