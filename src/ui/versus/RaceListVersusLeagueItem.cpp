#include "ui/versus/RaceListVersusLeagueItem.h"
#include "boot/Assets.h"
#include "data/sheets/ui/Copy.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "meta/versus/VersusInfo.h"
#include "profile/UserData.h"
#include "ui/framework/UIPopupManager.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/StringHelpers.h"
#include "vehicle/assembly/VehicleThumbnails.h"

using namespace engine;

namespace UI::Home {

REGISTER(RaceListVersusLeagueItem);

void RaceListVersusLeagueItem::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(background); FIELD(carImage); FIELD(lockedOverlay); FIELD(respectContainer); FIELD(leagueIndex); FIELD(leagueNameLabel); FIELD(respectLabel);
  FIELD(respectMaxLabel); FIELD(respectProgress); FIELD(raceButton);
  CALL(OnRaceClick);
}

void RaceListVersusLeagueItem::AtDestruction() { if (background) Assets::UnloadResourcesTexture(background); }

void RaceListVersusLeagueItem::InitData() {
  info = model.Versus->GetInfo();
  state = FindState();
  Assets::UnloadResourcesTexture(background);
  background->SetTexture(Assets::LoadTexture(ResourceDirectory::uiGameModeBGs, model.League->panelBackground));
  const bool isLocked = state == State::Locked || state == State::Reached || state == State::Claim;
  lockedOverlay->SetActive(isLocked);
  const int number = model.League->GetIndexOfLeague() + 1;
  leagueIndex->SetText(Data_UI::Copy().Setup_Versus_League()->copy() + (number < 10 ? " 0" : " ") + std::to_string(number));
  leagueNameLabel->SetText(model.League->Name());
  respectContainer->SetActive(!isLocked);
  raceButton->object->SetActive(state == State::Current);
  ShowProgress();
  ShowCar();
}

void RaceListVersusLeagueItem::ShowCar() {
  Shared<UserCarData> best;
  for (auto& [guid, car] : Storage::User().GarageData().StoredCars())
    if (!best || car->CurrentPerformanceIndex() > best->CurrentPerformanceIndex()) best = car;
  carImage->object->SetActive(best && state == State::Current);
  if (!best || state != State::Current) return;
  const std::string look = best->CarCustomiseData().Serialize();
  if (std::exchange(carLook, look) != look) carPicture = KovraEngine::Vehicles::VehicleThumbnails::CaptureFavouriteThumb(best->CarCustomiseData(), 1024);
  carImage->SetTexture(carPicture.get());
  carImage->SetEnabled(bool(carPicture));
}

RaceListVersusLeagueItem::State RaceListVersusLeagueItem::FindState() const {
  if (!info) return State::Locked;
  const int index = model.League->GetIndexOfLeague(), current = model.Versus->ReturnLeagueNumber(int(info->Score()));
  const int before = model.Versus->ReturnLeagueNumber(int(info->Score() - info->ScoreChange()));
  if (index > 0 && info->PrizeClaimedLeague == model.League) return State::Claimed;
  if (index > 0 && info->PendingPrizeLeague() == model.League) return State::Claim;
  if (index == current) return State::Current;
  if ((before < current && index == current - 1) || (before > current && index == current + 1)) return State::Previous;
  if (index < current) return State::Completed;
  return info->BestLeague() == model.League ? State::Reached : State::Locked;
}

int RaceListVersusLeagueItem::NextLeaguePoints() const {
  const size_t next = size_t(model.League->GetIndexOfLeague()) + 1;
  return next < model.Versus->leagues.size() ? model.Versus->leagues[next]->pointsToReach : -1;
}

void RaceListVersusLeagueItem::ShowProgress() {
  const int from = model.League->pointsToReach, next = NextLeaguePoints(), score = info ? int(info->Score()) : 0;
  respectLabel->SetText(StringHelpers::FormatValueCommas(score));
  respectMaxLabel->SetText(next < 0 ? "-" : StringHelpers::FormatValueCommas(next));
  respectProgress->object->SetActive(next >= 0);
  if (next >= 0) respectProgress->SetValue(InverseLerp(float(from), float(next), float(score)));
}

// ---- the race

void RaceListVersusLeagueItem::OnRaceClick() {
  if (!info) return;
  Storage::User().ProgressData().currentGameMode = model.Versus;
  info->SetInitialVersusRace();
  model.Versus->SetAsCurrent(nullptr);
  model.Versus->ShowCarSelectWithoutRace(info->Race(), To<&RaceListVersusLeagueItem::OnCarSelected>(this), {}, false);
}

void RaceListVersusLeagueItem::OnCarSelected(bool isValid) {
  if (!isValid) return;
  UIPopupManager::CloseAllActivePopups();
  if (Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>()) home->RaceModule()->VersusModule()->SetVisible(true, false);
}

}  // namespace UI::Home
