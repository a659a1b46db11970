#include "ui/garage/CarUnlockInfo.h"
#include "engine/animation/Animator.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/store/DCase.h"
#include "game/data/versus/DVersusLeague.h"
#include "game/race/modes/DVersus.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

REGISTER(CarLevelUnlockInfo);
REGISTER(CarLeagueInfo);
REGISTER(CarCaseInfo);
REGISTER(CarUnlockInfoElements);

void CarLevelUnlockInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_LevelText);
}

void CarLeagueInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(leagueIcon);
}

void CarCaseInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_CaseImage);
  FIELD(m_NameText);
}

void CarUnlockInfoElements::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(CarNotFound);
  FIELD(HeroCar);
  FIELD(LevelUnlock);
  FIELD(CaseUnlock);
  FIELD(LeagueUnlock);
}

void CarUnlockInfo::PlayAnimation() {
  mPlayAnimOnEnable = !object->IsActive();  // AtEnable calls this again
  if (!mPlayAnimOnEnable) object->Get<Animator>()->Play("TransitionIn");
}

void CarLevelUnlockInfo::Bind(Row<DCar> data) {
  if (mCurrentUnlockLevel == data->userUnlockLevel) return;
  mCurrentUnlockLevel = data->userUnlockLevel;
  m_LevelText->SetText(std::to_string(mCurrentUnlockLevel));
  PlayAnimation();
}

void CarLeagueInfo::UnloadIcon() { Assets::UnloadResourcesTexture(leagueIcon); }

void CarLeagueInfo::Bind(Row<DCar> carData) {
  const int unlockLeague = carData->versusLeagueUnlockLevel;
  if (leagueIcon->GetTexture() && unlockLeague == leagueIndex) return;
  leagueIndex = unlockLeague;
  UnloadIcon();
  // The leagues of all versus modes have the same icons, so any mode will do.
  const auto& league = Data_Gameplay::Versus().Versus_1v1()->leagues.at(size_t(leagueIndex));
  leagueIcon->SetTexture(Assets::LoadTexture(ResourceDirectory::uiTournamentTiers, league->icon));
  PlayAnimation();
}

void CarCaseInfo::Bind(Row<DCase> dCase) {
  m_CaseImage->SetTexture(dCase->GetTexture());
  m_NameText->SetText(dCase->GetCopyText());
}

void CarUnlockInfoElements::HideAll() {
  for (const Ref<SceneObject>& element :
      {CarNotFound, HeroCar, Ref(LevelUnlock->object), Ref(CaseUnlock->object), Ref(LeagueUnlock->object)})
    element->SetActive(false);
}

void CarUnlockInfoElements::Show(Row<DCar> car, bool isOnLoan) {
  HideAll();
  const auto display = [](auto& element, auto data) {  // data: what the element's Bind takes
    element->Bind(data);
    element->object->SetActive(true);
  };

  // The first way that applies is shown. Levels and leagues that the player still has to reach come first.
  if (car->IsUserLevelUnlocked() && !car->HasUserLevelUnlockBeenMet()) return display(LevelUnlock, car);
  if (car->IsLeagueUnlocked() && !car->HasLeagueUnlockBeenMet()) return display(LeagueUnlock, car);
  if (car->IsHeroUnlocked()) return HeroCar->SetActive(true);
  if (car->IsFoundInCase) {
    if (const Row<DCase> found = DCase::GetCase(car->caseFoundIn)) display(CaseUnlock, found);
    return;
  }
  CarNotFound->SetActive(!isOnLoan);
}
