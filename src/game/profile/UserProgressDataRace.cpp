// The event to which the current race belongs: the cash that it pays for checkpoints and takedowns, and the player's score.
#include "game/data/sheets/gameplay/Settings.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserProgressData.h"

std::vector<int> UserProgressData::GetCheckpointCash() const {
  // All challenges pay the same.
  if (eGameMode == ::eGameMode::Challenge) return Data_Gameplay::Settings().Globals()->distanceCheckpointsCash;
  const auto chain = GetEventInfo<ChainEventInfo>(currentGameMode);
  return chain ? chain->Data()->distanceCheckpointsCash : std::vector<int>();
}

bool UserProgressData::TryAwardRaceCash(int cash) {
  if (const auto chain = GetEventInfo<ChainEventInfo>(currentGameMode)) {
    chain->AddCashEarned(cash);
    return true;
  }
  if (const auto challenge = GetEventInfo<ChallengeInfo>(currentGameMode)) return challenge->TryAddToCashCapAwarded(cash);
  if (eGameMode == ::eGameMode::Challenge) engine::LogError("The player's state in this challenge is unknown, so it pays no cash");
  return false;
}

float UserProgressData::GetChallengeScore() const {
  const auto challenge = GetEventInfo<ChallengeInfo>(currentGameMode);
  return challenge ? float(challenge->Score()) : -1;
}
