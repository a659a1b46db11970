/*
 * Fills the panel of a series with a car as its prize: backdrop, character, labels, bonus and
 * progress bar. ShowEvent does the whole job from the live event's data and passes the car on to
 * SetupBonus; RefreshProgressBar is its last step, and can also be called alone after a race. If
 * the car's row is missing, the name stays empty and the bonus labels are hidden.
 */
#include "ui/events/SpecialEventPanel.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/data/sheets/ui/Copy/SpecialEvents.h"
#include "game/data/sheets/upgrades/UpgradeData.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/LiveEventHeader.h"
#include "ui/events/LiveEventProgressBar.h"

using namespace engine;

REGISTER(SpecialEventPanel);

void SpecialEventPanel::Declare(Declaration& d) {
  EventPanel::Declare(d);
  FIELD(theCarLabel);
  FIELD(masterAllLabel);
  FIELD(bonusText);
  FIELD(globalBonusMaxLabelTop);
  FIELD(lensFlare);
}

void SpecialEventPanel::ShowEvent() {
  const auto series = std::dynamic_pointer_cast<SpecialEventInfo>(LiveEventData());
  const Row<DCar> car = series->SpecialEvent()->EventCar();

  SetBackground("SpecialEvent");
  SetCharacterOverlay(series->SpecialEvent()->characterId);
  SetCarOverlay(car ? car->GetEnglishSplit(0) : "");  // the picture is named after the model in English
  SweepLensFlare();

  constexpr const char* articleAboutSeries = "115";
  eventHeader->ShowHelp(articleAboutSeries);
  theCarLabel->SetText(UICopy::SpecialEvents_The()->Vars(car ? car->NameSplit() : ""));
  masterAllLabel->SetText(UICopy::SpecialEvents_MasterAll()->Vars(series->GetRacesTotal()));
  SetupBonus(car);
  RefreshProgressBar();
}

// Moves the lens flare from the right to its place.
void SpecialEventPanel::SweepLensFlare() {
  constexpr float duration = .43f;  // s
  // Completing an earlier sweep puts the flare back at its place. Otherwise a second call during a
  // sweep would take a position on the way as the end, and the flare would drift to the right.
  Tween::CompleteAndKillAll(lensFlare);
  const float startX = lensFlare->AnchoredPosition().x + 2 * lensFlare->Size().x;
  // From() reverses the move: at x = 100 with a width of 50, the flare starts at 200 and ends at
  // 100.
  Tween::AnchorMoveX(lensFlare, startX, duration)->From();
}

void SpecialEventPanel::RefreshProgressBar() {
  if (LiveEventData()->IsInProgress()) progressBar->SetupEventBar(LiveEventData(), LiveEventProgressBar::Style::Complex);
  else progressBar->object->SetActive(false);
}

// ---- the bonus

// "7.5" -> "7" and a small raised ".5%". number: with one decimal
static std::string RaisedDecimals(const std::string& number) {
  // The separator may be a point or a comma, but it has to be there: substr throws for npos.
  const size_t point = number.find_first_of(".,");
  return number.substr(0, point) + "<sup><size=85%>" + number.substr(point) + "%</size></sup>";
}

void SpecialEventPanel::SetupBonus(Row<DCar> car) {
  const auto upgrades = car ? Data_Upgrades::UpgradeData().Item(car->id) : nullptr;
  for (auto& label : {bonusText, globalBonusMaxLabelTop}) label->object->SetActive(bool(upgrades));
  if (!upgrades) return;
  bonusText->SetText(
      UICopy::SpecialEvents_UpgradeAll()->Vars(UICopy::Garage_Categories()->Item(int(upgrades->globalBonusCategory))));
  // globalBonusMax is a fraction: 0.075 becomes 7.5, shown as 7 with a raised .5%.
  globalBonusMaxLabelTop->SetText(
      RaisedDecimals(StringHelpers::FormatValueCommas(upgrades->globalBonusMax * 100, /*decimalPoints=*/1)));
}
