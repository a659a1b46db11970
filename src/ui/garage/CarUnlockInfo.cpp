/*
 * Picks and fills the sign that tells how to get a car. CarUnlockInfoElements::Show hides all
 * signs, chooses at most one by the car's unlock rules, binds its data and activates it. The level
 * and league signs ignore a Bind that changes nothing; otherwise they start their animation, which
 * waits for AtEnable if the object is inactive.
 */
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

void CarUnlockInfo::PlayAnimation() {
  // The second call finds the object active, which clears the flag and plays the animation once.
  mPlayAnimOnEnable = !object->IsActive();  // AtEnable calls this function again
  if (!mPlayAnimOnEnable) object->Get<Animator>()->Play("TransitionIn");
}

// ---- a garage level

void CarLevelUnlockInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_LevelText);
}

void CarLevelUnlockInfo::Bind(Row<DCar> data) {
  // The stored level is empty at first, so the first Bind gets through. Later, another car with
  // the same level doesn't start the animation again.
  if (mCurrentUnlockLevel == data->userUnlockLevel) return;
  mCurrentUnlockLevel = data->userUnlockLevel;
  m_LevelText->SetText(std::to_string(data->userUnlockLevel));
  PlayAnimation();
}

// ---- a league

void CarLeagueInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(leagueIcon);
}

void CarLeagueInfo::Bind(Row<DCar> carData) {
  if (leagueIndex == carData->versusLeagueUnlockLevel) return;
  leagueIndex = carData->versusLeagueUnlockLevel;
  // Releases the previous league's icon before another is loaded. The last one is released at
  // destruction.
  UnloadIcon();
  // The leagues of all versus modes have the same icons, so any mode will do.
  const auto& league = Data_Gameplay::Versus().Versus_1v1()->leagues.at(size_t(*leagueIndex));
  leagueIcon->SetTexture(Assets::LoadTexture(ResourceDirectory::uiTournamentTiers, league->icon));
  PlayAnimation();
}

void CarLeagueInfo::UnloadIcon() { Assets::UnloadResourcesTexture(leagueIcon); }

// ---- a case

void CarCaseInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_CaseImage);
  FIELD(m_NameText);
}

void CarCaseInfo::Bind(Row<DCase> dCase) {
  m_CaseImage->SetTexture(dCase->GetTexture());
  m_NameText->SetText(dCase->GetCopyText());
}

// ---- all signs

void CarUnlockInfoElements::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(CarNotFound);
  FIELD(HeroCar);
  FIELD(LevelUnlock);
  FIELD(CaseUnlock);
  FIELD(LeagueUnlock);
}

void CarUnlockInfoElements::HideAll() {
  for (const Ref<SceneObject>& sign :
      {CarNotFound, HeroCar, Ref(LevelUnlock->object), Ref(CaseUnlock->object), Ref(LeagueUnlock->object)})
    sign->SetActive(false);
}

// The first rule that fits wins. A car whose level the player has reached, with no league or hero
// rule but with a known case, falls through to the case sign.
void CarUnlockInfoElements::Show(Row<DCar> car) {
  // Bind runs while the sign is still hidden, so a changed level or league leaves its animation to
  // AtEnable once the object is activated.
  const auto showSign = [](auto& sign, auto data) {
    sign->Bind(data);
    sign->object->SetActive(true);
  };
  HideAll();
  const Row<DCase> dCase = DCase::GetCase(car->caseFoundIn);  // null if this version of the game doesn't know the case
  // Levels and leagues that the player still has to reach come first.
  if (car->IsUserLevelUnlocked() && !car->HasUserLevelUnlockBeenMet()) showSign(LevelUnlock, car);
  else if (car->IsLeagueUnlocked() && !car->HasLeagueUnlockBeenMet()) showSign(LeagueUnlock, car);
  else if (car->IsHeroUnlocked()) HeroCar->SetActive(true);
  else if (dCase) showSign(CaseUnlock, dCase);
  else if (!car->IsFoundInCase) CarNotFound->SetActive(true);
}
