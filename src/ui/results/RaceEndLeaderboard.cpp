#include "ui/results/RaceEndLeaderboard.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/profile/Profile.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/vehicle/physics/DriftCar.h"
#include "ui/results/GameEndScreen.h"

using namespace engine;

REGISTER(RaceEndLeaderboard);

void RaceEndLeaderboard::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(leaderboardHeader);
  FIELD(statHeaderToClone);
  FIELD(leaderboardPositionBasedRace);
  FIELD(leaderboardEntryDistance);
  FIELD(leaderboardEntryTakedown);
}

void RaceEndLeaderboard::Clear() {
  Kill(std::exchange(alternateTween, nullptr));
  for (const Ref<SceneObject> toClone : {leaderboardPositionBasedRace->object, leaderboardEntryDistance->object,
           leaderboardEntryTakedown->object, statHeaderToClone->object})
    toClone->SetActive(false);
  for (auto& entry : leaderboardEntries) entry->object->Destroy();
  for (auto& header : statHeaders) header->object->Destroy();
  leaderboardEntries.clear();
  statHeaders.clear();
  currentStatHeaderIndex = 0;
}

Ref<LeaderboardEntry> RaceEndLeaderboard::AddEntry(Ref<LeaderboardEntry> entryToClone) {
  const Ref<SceneObject> copy = entryToClone->object->Copy(entryToClone->object->Parent());
  copy->SetActive(true);
  return leaderboardEntries.emplace_back(copy->Get<LeaderboardEntry>());
}

void RaceEndLeaderboard::SetupRegularRace(const Racers& racers) {
  leaderboardHeader->SetText(UICopy::GameEnd_Results()->copy());
  Ref<LeaderboardEntry> player;
  for (size_t i = 0; i < std::min(racers.size(), MaxEntries); ++i) {
    if (!racers[i]) continue;
    const Ref<LeaderboardEntry> entry = AddEntry(leaderboardPositionBasedRace);
    entry->Setup(racers[i], int(i) + 1);
    if (racers[i]->IsPlayer) player = entry;
  }
  // A player who has crashed or quit comes last.
  if (player && UI::GameEndScreen::DidPlayerCrash) player->object->SetAsLastSibling();
}

void RaceEndLeaderboard::AddLeaders(const ChallengeInfo& challenge, size_t count, Ref<LeaderboardEntry> entryToClone) {
  const Row<DGameMode> mode = Progress().currentGameMode;
  const auto playerCar = mode ? mode->GetPlayerCarData(Progress().currentRace) : nullptr;
  for (size_t i = 0; i < count; ++i) {
    const auto& leader = challenge.TopPlayers()[i];
    if (!leader) continue;
    const bool isPlayer = leader->UserID() == Storage::User().UserID();
    if (isPlayer && playerCar) leader->OverrideCarData(*playerCar);  // the server may still send the car of an earlier run
    AddEntry(entryToClone)->Setup(leader);
  }
}

void RaceEndLeaderboard::SetupDailyChallenge(const ChallengeInfo& challenge) {
  leaderboardHeader->SetText(UICopy::General_Leaderboard()->copy());
  const bool isTakedown = challenge.DChallenge()->IsTakedown();
  const Ref<LeaderboardEntry> entryToClone =
      isTakedown ? Ref<LeaderboardEntry>(leaderboardEntryTakedown) : leaderboardEntryDistance;
  const bool isInTopFour = challenge.Rank() >= 1 && challenge.Rank() <= int(MaxEntries);
  const size_t leaderCount = isInTopFour ? MaxEntries : MaxEntries - 1;  // the last row is for the player
  const bool hasRivals = isTakedown || challenge.ShowGhosts();  // without ghosts, a distance challenge only lists the player
  if (hasRivals) AddLeaders(challenge, leaderCount, entryToClone);
  if (!isInTopFour && challenge.Rank() > 0 && challenge.YourLeaderboardData())
    AddEntry(entryToClone)->Setup(challenge.YourLeaderboardData());
  leaderboardHeader->object->SetActive(!leaderboardEntries.empty());

  AddHeader((isTakedown ? UICopy::GameEnd_Points() : UICopy::Game_Screen_Distance())->copy());
  AddHeader((isTakedown ? UICopy::GameEnd_Takedowns() : UICopy::General_Checkpoints())->copy());
  if (!leaderboardEntries.empty()) AlternateDisplayedStat();
}

void RaceEndLeaderboard::AddHeader(const std::string& text) {
  const Ref<TextLabel> header = statHeaderToClone->object->Copy(statHeaderToClone->object->Parent())->Get<TextLabel>();
  header->object->SetActive(true);
  header->SetText(text);
  header->SetAlpha(0);
  statHeaders.push_back(header);
}

// Shows one heading after another, for example points and takedowns. Each entry shows the score below the present heading.
void RaceEndLeaderboard::AlternateDisplayedStat() {
  constexpr float displayDuration = 3, fadeDuration = .2f, fadeInDelay = .15f;  // s of real time
  statHeaders[0]->SetAlpha(1);
  alternateTween = Tween::Delay(displayDuration, nullptr)->SetUnscaled()->SetLoops(-1)->OnLoop(To(this, [this] {
    for (auto& entry : leaderboardEntries) entry->ChangeVisibleStat();
    Tween::Fade(statHeaders[currentStatHeaderIndex], 0, fadeDuration)->SetUnscaled();
    currentStatHeaderIndex = (currentStatHeaderIndex + 1) % statHeaders.size();
    Tween::Fade(statHeaders[currentStatHeaderIndex], 1, fadeDuration)->SetDelay(fadeInDelay)->SetUnscaled();
  }));
}
