/*
 * Fills in the results that the rows after a race add to rank, name and car. Each Setup calls the
 * base class first, because the score texts are made from the fields that it stores. The two
 * challenge rows then pass on their labels as a group of alternating scores.
 */
#include "ui/events/LeaderboardRaceRows.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/DidNotFinish.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

// ---- a takedown challenge

REGISTER(LeaderboardEntryTakedown);

void LeaderboardEntryTakedown::Declare(Declaration& d) {
  LeaderboardEntry::Declare(d);
  FIELD(takedownPointsLabel);
  FIELD(takedownCountLabel);
}

void LeaderboardEntryTakedown::Setup(const Opponent& opponent) {
  LeaderboardEntry::Setup(opponent);
  Write(takedownPointsLabel, PointsText());
  // A negative count is shown as zero. The type is given explicitly because metaData and the
  // literal 0 differ in type.
  Write(takedownCountLabel, StringHelpers::TwoDigits(std::max<int64_t>(metaData, 0)));
  // The points come first, so they are visible at the start. Unlike Write, this needs both labels
  // to exist.
  InitStatCanvasGroups({takedownPointsLabel->object->Get<CanvasGroup>(), takedownCountLabel->object->Get<CanvasGroup>()});
}

// ---- a distance challenge

REGISTER(LeaderboardEntryDistance);

void LeaderboardEntryDistance::Declare(Declaration& d) {
  LeaderboardEntry::Declare(d);
  FIELD(distanceReachedLabel);
  FIELD(checkpointsCountLabel);
}

void LeaderboardEntryDistance::Setup(const Opponent& opponent) {
  LeaderboardEntry::Setup(opponent);
  Write(distanceReachedLabel, DistanceText());
  Write(checkpointsCountLabel, std::to_string(std::max<int64_t>(metaData, 0)));
  InitStatCanvasGroups({distanceReachedLabel->object->Get<CanvasGroup>(), checkpointsCountLabel->object->Get<CanvasGroup>()});
}

// ---- any other race

REGISTER(LeaderboardEntryPositionBasedRace);

void LeaderboardEntryPositionBasedRace::Declare(Declaration& d) {
  LeaderboardEntry::Declare(d);
  FIELD(finishTimeLabel);
}

void LeaderboardEntryPositionBasedRace::Setup(Ref<KovraEngine::DriftCar> car, int newRank) {
  LeaderboardEntry::Setup(car, newRank);
  const Ref<GameEngine> race = GameEngine::InstanceOrDefault();
  // DidQuitRace is only consulted for the player's car, so a rival counts as finished unless it
  // crashed. Without a race, nobody has quit.
  const bool hasQuit = car->IsPlayer && race && race->DidQuitRace();
  const bool hasFinished = !car->DidCrash && !hasQuit;
  Write(finishTimeLabel, hasFinished ? StringHelpers::FormatTimeMMSScs(car->FinishedLaptime()) : UICopy::DidNotFinish()->copy());
}
