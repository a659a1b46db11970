// Cash that the current race pays while it is driven, for checkpoints and takedowns, and the score in its event.
#include "game/data/sheets/gameplay/Settings.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserProgressData.h"

std::vector<int> UserProgressData::GetCheckpointCash() const {
  // A challenge pays even if the game doesn't know the player's state in it.
  if (eGameMode == ::eGameMode::Challenge) return Data_Gameplay::Settings().Globals()->distanceCheckpointsCash;
  const auto chain = GetEventInfo<ChainEventInfo>(currentGameMode);
  return chain ? chain->Data()->distanceCheckpointsCash : std::vector<int>();
}

bool UserProgressData::TryAwardRaceCash(int cash, const char* caller) {
  if (const auto chain = GetEventInfo<ChainEventInfo>(currentGameMode)) {
    chain->AddCashEarned(cash);
    return true;
  }
  const auto challenge = GetEventInfo<ChallengeInfo>(currentGameMode);
  if (!challenge && eGameMode == ::eGameMode::Challenge)
    engine::LogError(std::string("GameEngine::") + caller + "::challengeInfo is null for:[" +
        (currentGameMode ? currentGameMode->id : "") + "]");
  return challenge && challenge->TryAddToCashCapAwarded(cash);
}

float UserProgressData::GetChallengeScore() const {
  const auto challenge = GetEventInfo<ChallengeInfo>(currentGameMode);
  return challenge ? float(challenge->Score()) : -1;
}
