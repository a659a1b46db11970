/*
 * Shows one series in the header: Initialize stores it, fills the name, starts the countdown and
 * calls Refresh for the progress. Refresh and OnExpired read the stored series, so Initialize has
 * to come first.
 */
#include "ui/events/RacesHeader.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/ProgressBar.h"

using namespace engine;

REGISTER(RacesHeader);

void RacesHeader::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(nameMask);
  FIELD(nameLabel);
  FIELD(progressLabel);
  FIELD(timerLabel);
  FIELD(progressBar);
}

void RacesHeader::Initialize(const Shared<SpecialEventInfo>& to) {
  series = to;
  nameLabel->SetText(series->SpecialEvent()->NameSplit());
  Refresh();
  CountdownTimersManager::SetTimer(
      countdown, series->TimeExpires(), {.label = timerLabel, .onTimerExpired = To<&RacesHeader::OnExpired>(this)});

  // The full size is read before the width becomes 0, because it is the tween's target; in the
  // other order the name would stay covered.
  const Vector2 fullSize = nameMask->Size();
  nameMask->SetWidth(0);
  Tween::Size(nameMask, fullSize, /*duration=*/.75f)->SetEase(Ease::OutCubic)->SetDelay(.2f);
}

void RacesHeader::Refresh() {
  const int completed = series->GetTotalProgress();
  const int total = series->GetRacesTotal();
  // The bar counts in races: with 3 of 12 completed it gets 12, then 3, and the label reads
  // "3/12".
  progressBar->Setup(float(total));
  progressBar->SetProgress(float(completed));
  progressLabel->SetText(std::to_string(completed) + "/" + std::to_string(total));
}

void RacesHeader::OnExpired() {
  // Without an open popup only the closing is skipped; the series is still checked.
  if (const auto popup = UIPopupManager::Instance()->GetPopupInstance(UIPopupType::Races)) popup->ClosePopup();
  series->CheckEndEventConditions();  // tells the player whether the lent car is won or returned
}
