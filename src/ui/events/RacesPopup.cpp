/*
 * Opens the popup of a series and hands the series to its two parts, the header and the chapters.
 * ShowRacesPopup looks up the series before it creates anything, then passes on the close
 * callback, and fills and shows the parts. A skipped race comes back through OnRaceSkipped, which
 * updates both parts.
 */
#include "ui/events/RacesPopup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "ui/events/RacesChaptersModule.h"
#include "ui/events/RacesHeader.h"

using namespace engine;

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
  // Covers a missing series as well as a popup that wasn't created. The callback is moved only
  // after this check, as it is still needed here.
  if (!popup) return CouldNotCreatePopup(closed);
  popup->OnInitialise(std::move(closed));
  popup->header->Initialize(series);
  popup->chapters->SetData(series);
  popup->chapters->SetVisible(true, Transition::Instant);
  return popup;
}

void RacesPopup::AtCreation() {
  UIPopupBase::AtCreation();
  closeButton->onClick.Add<&RacesPopup::OnPopupClosed>(this);  // closes without the animation of ClosePopup
  eventBackground->SetTexture(Assets::LoadTexture(ResourceDirectory::uiBackgrounds, "SpecialEventLadderBackground"));
}

void RacesPopup::AtDestruction() {
  // Releases the texture loaded in AtCreation, while the base class hasn't yet torn down the
  // popup.
  Assets::UnloadResourcesTexture(eventBackground);
  UIPopupBase::AtDestruction();
}

void RacesPopup::OnPopupClosed() {
  // Hides the chapters before the base class handles the closing, the counterpart of SetVisible in
  // ShowRacesPopup.
  chapters->SetVisible(false, Transition::Instant);
  UIPopupBase::OnPopupClosed();
}

void RacesPopup::OnRaceSkipped() {
  header->Refresh();
  chapters->OnRaceSkipped();
}

}  // namespace UI::Popups
