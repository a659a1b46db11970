#include "ui/events/RacesPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/ProgressBar.h"
#include "ui/events/RacesChaptersModule.h"

using namespace engine;

// ---- the header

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
  const Vector2 size = nameMask->Size();
  nameMask->SetWidth(0);
  Tween::Size(nameMask, size, .75f)->SetEase(Ease::OutCubic)->SetDelay(.2f);
  Refresh();
  CountdownTimersManager::SetTimer(
      countdown, series->TimeExpires(), {.label = timerLabel, .onTimerExpired = To<&RacesHeader::OnExpired>(this)});
}

void RacesHeader::Refresh() {
  const int completed = series->GetTotalProgress(), total = series->GetRacesTotal();
  progressBar->Setup(float(total));
  progressBar->SetProgress(float(completed));
  progressLabel->SetText(std::to_string(completed) + "/" + std::to_string(total));
}

void RacesHeader::OnExpired() {
  if (const auto popup = UIPopupManager::Instance()->GetPopupInstance(UIPopupType::Races)) popup->ClosePopup();
  series->CheckEndEventConditions();  // tells the player whether the lent car is won or returned
}

// ---- the popup

namespace UI::Popups {

REGISTER(RacesPopup);

void RacesPopup::Declare(Declaration& d) {
  UIPopupBase::Declare(d);
  FIELD(eventBackground);
  FIELD(header);
  FIELD(chapters);
  FIELD(closeButton);
}

Ref<RacesPopup> RacesPopup::ShowRacesPopup(Row<DSpecialEvent> event, ClosedCallback closed) {
  const auto series = Progress().GetSpecialEventInfo(event);
  const auto popup = series ? UIPopupManager::CreatePopup<RacesPopup>(UIPopupType::Races) : nullptr;
  if (!popup) return CouldNotCreatePopup(closed);
  popup->OnInitialise(std::move(closed));
  popup->header->Initialize(series);
  popup->chapters->SetData(series);
  popup->chapters->SetVisible(true, Transition::Instant);
  return popup;
}

void RacesPopup::AtCreation() {
  UIPopupBase::AtCreation();
  closeButton->onClick.Add<&RacesPopup::OnPopupClosed>(this);  // closes at once: ClosePopup would play an animation first
  eventBackground->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, "SpecialEventLadderBackground"));
}
void RacesPopup::AtDestruction() {
  Assets::UnloadResourcesTexture(eventBackground);
  UIPopupBase::AtDestruction();
}
void RacesPopup::OnPopupClosed() {
  chapters->SetVisible(false, Transition::Instant);
  Progress().previousRace = nullptr;  // otherwise the next opening would show the progress of that race again
  UIPopupBase::OnPopupClosed();
}

void RacesPopup::OnRaceSkipped() {
  header->Refresh();
  chapters->Refresh({.skippedRace = true});
}

}  // namespace UI::Popups
