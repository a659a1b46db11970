#include "ui/versus/RaceListVersusLeagueItem.h"
#include "boot/Assets.h"
#include "data/sheets/common/InstantCases.h"
#include "data/sheets/gameplay/Versus.h"
#include "data/sheets/ui/Copy.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "meta/versus/VersusInfo.h"
#include "profile/UserCaseData.h"
#include "profile/UserData.h"
#include "profile/UserGarageData.h"
#include "profile/UserProgressData.h"
#include "ui/framework/Spinner.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/widgets/StringHelpers.h"
#include "vehicle/assembly/VehicleThumbnails.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListVersusLeagueItem);

void RaceListVersusLeagueItem::Declare(Declaration& d) {
  BaseScrollerItem::Declare(d);
  FIELD(background); FIELD(carImage); FIELD(lockedOverlay); FIELD(respectContainer); FIELD(leagueIndex); FIELD(leagueNameLabel); FIELD(respectLabel);
  FIELD(respectMaxLabel); FIELD(respectProgress); FIELD(raceButton); FIELD(claimButton); FIELD(leagueMastered); FIELD(unlockLabel); FIELD(prizeLabel);
  CALL(OnRaceClick); CALL(OnClaimClick);
}

void RaceListVersusLeagueItem::UnloadData() { if (background) Assets::UnloadResourcesTexture(background); }

void RaceListVersusLeagueItem::InitData() {
  versus = Data_Gameplay::Versus().Versus_4p();
  info = versus->GetInfo();
  state = FindState();
  Assets::UnloadResourcesTexture(background);
  background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiGameModeBGs, League()->panelBackground));
  const bool isLocked = state == State::Locked || state == State::Reached || state == State::Claim;
  lockedOverlay->SetActive(isLocked);
  const int number = League()->GetIndexOfLeague() + 1;
  leagueIndex->SetText(Data_UI::Copy().Setup_Versus_League()->copy() + (number < 10 ? " 0" : " ") + std::to_string(number));
  leagueNameLabel->SetText(League()->Name());
  respectContainer->SetActive(!isLocked);
  raceButton->object->SetActive(state == State::Current || state == State::Claimed);
  claimButton->object->SetActive(state == State::Claim);
  leagueMastered->SetActive(state == State::Completed);
  ShowPrize();
  ShowProgress();
  ShowCar();
}

void RaceListVersusLeagueItem::ShowCar() {
  Shared<UserCarData> best;
  for (auto& [guid, car] : Storage::User().GarageData().StoredCars())
    if (!best || car->CurrentPerformanceIndex() > best->CurrentPerformanceIndex()) best = car;
  const bool isCurrent = state == State::Current || state == State::Claimed;
  carImage->object->SetActive(best && isCurrent);
  if (!best || !isCurrent) return;
  const std::string look = best->CarCustomiseData().Serialize();
  if (std::exchange(carLook, look) != look) carPicture = KovraEngine::Vehicles::VehicleThumbnails::CaptureFavouriteThumb(best->CarCustomiseData(), 1024);
  carImage->SetTexture(carPicture.get());
  carImage->SetEnabled(bool(carPicture));
}

RaceListVersusLeagueItem::State RaceListVersusLeagueItem::FindState() const {
  if (!info) return State::Locked;
  const int index = League()->GetIndexOfLeague(), current = versus->ReturnLeagueNumber(int(info->Score()));
  const int before = versus->ReturnLeagueNumber(int(info->Score() - info->ScoreChange()));
  if (index > 0 && index == current && info->PrizeClaimedLeague == League()) return State::Claimed;
  if (index > 0 && info->PendingPrizeLeague() == League()) return State::Claim;
  if (index == current) return State::Current;
  if ((before < current && index == current - 1) || (before > current && index == current + 1)) return State::Previous;
  if (index < current) return State::Completed;
  return info->BestLeague() == League() ? State::Reached : State::Locked;
}

int RaceListVersusLeagueItem::NextLeaguePoints() const {
  const size_t next = size_t(League()->GetIndexOfLeague()) + 1;
  return next < versus->leagues.size() ? versus->leagues[next]->pointsToReach : -1;
}

void RaceListVersusLeagueItem::ShowProgress() {
  const int from = League()->pointsToReach, next = NextLeaguePoints(), score = info ? int(info->Score()) : 0;
  respectLabel->SetText(StringHelpers::FormatValueCommas(score));
  respectMaxLabel->SetText(next < 0 ? "-" : StringHelpers::FormatValueCommas(next));
  respectProgress->object->SetActive(next >= 0);
  if (next >= 0) respectProgress->SetValue(InverseLerp(float(from), float(next), float(score)));
}

// What it takes to get there, and what waits.
void RaceListVersusLeagueItem::ShowPrize() {
  const bool isAhead = state == State::Locked || state == State::Reached;
  const Row<DCase> prize = Data_Common::InstantCases().Item(League()->prizeCaseType);
  unlockLabel->object->SetActive(isAhead);
  unlockLabel->SetText(Data_UI::Copy().Setup_Versus_LeagueUnlock()->copy() + " " + StringHelpers::FormatValueCommas(League()->pointsToReach) + "+");
  prizeLabel->object->SetActive(prize && (isAhead || state == State::Claim));
  if (prize) prizeLabel->SetText(Data_UI::Copy().Setup_Versus_PrizesReward()->copy() + ": " + prize->GetCopyText());
}

void RaceListVersusLeagueItem::OnClaimClick() {
  const Row<DCase> prize = Data_Common::InstantCases().Item(League()->prizeCaseType);
  if (!prize) return;
  Spinner::Show(false, nullptr);
  Storage::User().CaseData().SetCaseAsPending(prize, versus->id, To<&RaceListVersusLeagueItem::OnPrizeClaimed>(this));
}
void RaceListVersusLeagueItem::OnPrizeClaimed(Row<DServerCall> item, int error) {
  Spinner::Hide();
  if (error != -1) return UIPopupManager::ShowUnhandledError(item.Get(), error, nullptr, {});
  info->ClaimedPendingPrizeLeague();
  Storage::User().CaseData().GoToCaseRevealScreenForPendingCases(UIScreenType::None, true, false);
}

// ---- the race

void RaceListVersusLeagueItem::OnRaceClick() {
  if (!info) return;
  Storage::User().ProgressData().currentGameMode = versus;
  info->ResetScoreChange();                            // it has been seen
  info->SetInitialVersusRace();
  versus->SetAsCurrent(nullptr);
  versus->ShowCarSelectWithoutRace(info->Race(), To<&RaceListVersusLeagueItem::OnCarSelected>(this), {}, false);
}

void RaceListVersusLeagueItem::OnCarSelected(bool isValid) {
  if (!isValid) return;
  UIPopupManager::CloseAllActivePopups();
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->RaceModule()->VersusModule()->SetVisible(true, false);
}

}  // namespace UI::Home
