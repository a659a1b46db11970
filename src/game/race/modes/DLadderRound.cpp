/*
 * Decides which races of a round are completed or unlocked by comparing their index in the round
 * with the stored count of completed races. DLadder::Init must have set the ladder before the
 * round's index or the unlocking is asked for.
 */
#include "game/race/modes/DLadderRound.h"
#include "game/data/store/DCase.h"
#include "game/profile/Profile.h"
#include "game/profile/Storage.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DLadder.h"

int DLadderRound::RoundIndex() { return ladder->GetRoundIndex(this); }
int DLadderRound::GetProgress() const { return Progress().GetLadderRoundProgress(id); }

int DLadderRound::GetRaceIndex(Row<DRace> race) const {
  for (size_t i = 0; i < races.size(); ++i)
    if (races[i]->id == race->id) return int(i);
  return -1;
}

bool DLadderRound::IsRaceCompleted(Row<DRace> race) {
  const int index = GetRaceIndex(race);
  return index >= 0 && index < GetProgress();
}

bool DLadderRound::IsRaceUnlocked(Row<DRace> race) {
  const int index = GetRaceIndex(race);
  if (index < 0) return false;
  const bool isRoundOpen = ladder->GetNumberCompletedRounds() >= RoundIndex();
  // With two races completed, indices 0 to 2 pass: the completed races stay open, and the next one
  // joins them.
  const bool arePreviousRacesCompleted = GetProgress() >= index;
  const bool isLevelHighEnough = Storage::User().UserLevel() >= race->userLevelRequired;
  return isRoundOpen && arePreviousRacesCompleted && isLevelHighEnough;
}

Row<DCase> DLadderRound::GetRoundReward() const {
  const bool hasReward = !races.empty() && races.back()->HasCase();
  return hasReward ? DCase::GetCase(races.back()->rewardCaseID) : nullptr;
}
