#include "ui/cases/CasePrizesPopup.h"
#include "engine/core/Register.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/meta/events/ChallengeInfo.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

namespace UI::Popups {

REGISTER(CasePrizesPopup);

void CasePrizesPopup::AtCreation() {
  CasesToWinPopup::AtCreation();
  closeButton->onClick.Add<&CasePrizesPopup::OnCloseClick>(this);
}

Ref<CasePrizesPopup> CasePrizesPopup::ShowCasePrizesPopup(Shared<EventInfo> event, ClosedCallback closed) {
  if (!event) return nullptr;
  const auto popup = UIPopupManager::CreatePopup<CasePrizesPopup>(UIPopupType::CasePrizes);
  if (!popup) return nullptr;
  popup->Show(std::move(event));
  popup->OnInitialise(std::move(closed));
  return popup;
}

void CasePrizesPopup::Show(Shared<EventInfo> shownEvent) {
  event = std::move(shownEvent);
  constexpr size_t maxPrizes = 6;  // the list has room for these
  const Row<DPrize> firstPrize = AddPrizes(*event, maxPrizes);
  if (firstPrize) caseImage->SetTexture(firstPrize->Case()->GetTexture());
}

void CasePrizesPopup::OnCloseClick() {
  const Row<DGameMode> mode = event->GameMode();
  const bool isChallenge = mode && mode->GameMode() == eGameMode::Challenge;
  if (isChallenge)
    Data_Common::Tracking().Event_Race()->LogEvent(
        {.category = {"Challenge", mode->GetEnglishSplit(0), "Leaderboard"}, .action = {"Close"}});
  ClosePopup();
}

}  // namespace UI::Popups
