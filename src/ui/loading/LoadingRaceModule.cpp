/*
 * Fills the page that describes a race while it loads. SetupData stores the race, and OnOpen
 * builds the page from it. The challenge is fetched first, because the player's row, the list and
 * the header all depend on it; the header comes after the list, because it is hidden when there
 * are no rows. Rows are copies of one template and are collected in entries, until Clear destroys
 * them. The list holds ghosts or opponents from the race's data, or else the leaders of a
 * challenge.
 */
#include "ui/loading/LoadingRaceModule.h"
#include <ranges>
#include "core/DzMath.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/races/RaceModeName.h"
#include "game/data/races/RaceOpponent.h"
#include "game/data/sheets/ui/Copy/GameEnd.h"
#include "game/data/sheets/ui/Copy/GameMode.h"
#include "game/data/sheets/ui/Copy/General.h"
#include "game/data/sheets/ui/Copy/Loading.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/profile/Profile.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/dialogue/HotTipsCarousel.h"

using namespace engine;
using Mode = DRace::eRaceMode;

namespace UI {

REGISTER(LoadingRaceModule);

void LoadingRaceModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(icon);
  FIELD(levelImage);
  FIELD(nameLabel);
  FIELD(raceDescription);
  FIELD(leaderboardLabel);
  FIELD(scoreLabel);
  FIELD(txtTooManyRacers);
  FIELD(texts);
  FIELD(drivers);
  FIELD(playersContainer);
  FIELD(playerEntry);
  FIELD(entryToClone);
  FIELD(hotTips);
}

void LoadingRaceModule::EachFrame() {
  UIModule::EachFrame();
  // In portrait, the texts stand above the list of drivers. The height of the list depends on the number of drivers. The texts are
  // placed here, since a common layout would move the list as well.
  constexpr float gap = 40;  // units
  // For example, with the list at y = 100 and a height of 500, the texts go to y = 640. In other
  // shapes their position isn't touched here.
  if (Canvas::shape == eShape::Portrait) texts->SetAnchoredPosition({0, drivers->AnchoredPosition().y + drivers->Height() + gap});
}

void LoadingRaceModule::Clear() {
  for (auto& entry : entries)
    if (entry) entry->object->Destroy();
  // Emptied as well as destroyed: ShowHeader takes an empty list to mean that there is nothing to
  // put a heading on.
  entries.clear();
}

void LoadingRaceModule::OnOpen() {
  UIModule::OnOpen();
  // The template itself must not appear as a row. AddRow switches on each copy.
  entryToClone->object->SetActive(false);
  Clear();
  // Without a race the rows are gone, but the labels and images keep what they showed before.
  if (!race) return;
  currentChallenge = Progress().GetChallengeInfo(Progress().currentGameMode);
  isTakedownChallenge = currentChallenge && currentChallenge->DChallenge()->IsTakedown();
  ShowRace();
  ShowPlayer();
  ShowOpponents();
  ShowHeader();
  hotTips->InitLoadingScreen();
}

void LoadingRaceModule::OnClose() {
  UIModule::OnClose();
  // Ends the hold on the avatars that LoadingLeaderboardEntry::SetAvatar registered. Without this
  // they would stay registered after the page has closed.
  Assets::UnregisterAllKeepTextures();
}

// ---- the race

void LoadingRaceModule::ShowRace() {
  const Mode mode = race->raceMode;
  // The name of the enum value is also the name of the sprite, so renaming a mode changes which
  // icon is looked up.
  icon->SetSprite(Assets::LoadSprite({"race/"}, std::string(EnumNames<Mode>::Of(mode)), "race/RaceAI"));
  levelImage->SetSprite("track/" + race->level);
  const bool isInChainEvent = race->gameMode && race->gameMode->GameMode() == eGameMode::ChainEvent;
  const auto chain = isInChainEvent ? Progress().GetChainEventInfo(Progress().currentGameMode) : nullptr;
  // Returns here so that the texts of the chain aren't overwritten below. A chain without a next
  // race is described like an ordinary race.
  if (chain && chain->GetNextRace()) return ShowChainRace(*chain);

  // A takedown challenge goes by the name of its mode; only the other challenges get the common
  // name.
  const bool isDistanceChallenge = Progress().eGameMode == eGameMode::Challenge && mode != Mode::Takedown;
  nameLabel->SetText(isDistanceChallenge ? UICopy::GameMode_DailyEndless()->copy() : RaceModeName(mode));
  raceDescription->SetText(race->GetRaceDescription());
}

void LoadingRaceModule::ShowChainRace(const ChainEventInfo& chain) {
  const Row<DChainRace> nextRace = chain.GetNextRace();
  nameLabel->SetText(nextRace->DescriptionSplit());
  const auto progress = chain.GetRaceProgress(nextRace);
  const bool hasScoreToBeat = progress && progress->HasPreviousScore();
  // The objective that mentions a score needs one to beat, so a first attempt gets the plain text.
  if (!hasScoreToBeat) return raceDescription->SetText(nextRace->InGameDisplaySplit());

  const float bestScore = progress->BestScore();
  // Takedowns are a whole number, so a best score of 12 becomes a yellow "12" before the icon.
  // Other modes store metres, which are converted to the unit that the user has chosen.
  const std::string score = nextRace->raceMode == Mode::Takedown
      ? StringHelpers::MakeYellow(std::to_string(int(bestScore))) + "  <sprite name=Takedown_Icon>"
      : StringHelpers::FormatShort(DzMath::MetersToDistance(bestScore)) + UserSettingsData::DistanceUnitName();
  constexpr int objectiveWithScorePart = 3;  // index within the row's text
  const std::string objectiveWithScore = nextRace->GetCopySplit(objectiveWithScorePart);
  raceDescription->SetText(DCopy::GetVars(objectiveWithScore, score));
}

// ---- the drivers

void LoadingRaceModule::ShowPlayer() {
  const Row<DGameMode> mode = race->gameMode;
  const DGhost::Descriptor lentCar = race->carOverride.empty() ? DGhost::Descriptor() : DGhost::Descriptor(race->carOverride);
  // The game mode decides on the car if there is one. Otherwise the only car known here is the one
  // that the race lends, and its performance index is passed as 0.
  const Row<DCar> car = mode ? mode->GetPlayerCarDCar(race) : lentCar.CarData();
  const int performanceIndex = mode ? mode->GetPlayerCarPI(race) : 0;
  // Outside a challenge, rank 0 and score -1 are mere fillers: the player's row hides its rank and
  // its score then.
  const int rank = currentChallenge ? currentChallenge->Rank() : 0;
  playerEntry->SetChallengeData(currentChallenge, currentChallenge ? currentChallenge->Score() : -1);
  // isUserYou shows "You" in place of the name.
  playerEntry->Setup(rank, /*userName=*/"", car, lentCar, performanceIndex, /*isUserYou=*/true);
  // The pointer names the base class's method, but SetAvatar is virtual, so the override that can
  // keep the texture loaded is the one that runs.
  Storage::User().GetProfileAvatar(To<&LeaderboardEntry::SetAvatar>(playerEntry.Get()));
}

Ref<LoadingLeaderboardEntry> LoadingRaceModule::AddRow(const DriverInfo& driver) {
  const Ref<LoadingLeaderboardEntry> row =
      entryToClone->object->Copy(entryToClone->object->Parent())->Get<LoadingLeaderboardEntry>();
  // The copy comes from a template that OnOpen has switched off, so it has to be switched on.
  row->object->SetActive(true);
  row->SetChallengeData(currentChallenge, driver.score);
  row->Setup(driver.rank, driver.name, driver.car, driver.descriptor, driver.performanceIndex, driver.isYou);
  // Rows have to be in entries, or Clear wouldn't destroy them at the next opening.
  return entries.emplace_back(row);
}

// Adds a row even if the character or the car is missing; the name is then empty, or the car null.
void LoadingRaceModule::AddNamedOpponent(RaceOpponent& opponent) {
  const Row<DOpponentCharacter> character = opponent.character;
  Row<DCar> car = opponent.VehicleDescriptor().CarData();
  if (!car) {  // an error in the data; shows the character's usual car
    LogError("LoadingRaceModule::CreateOpponents opponents[i].VehicleDescriptor.CarData is null");
    if (character) car = DGhost::Descriptor(character->carVisuals).CarData();
  }
  // The opponent's index is relative to the race's: with an ideal index of 500 and a relativePI of
  // -20, the row gets 480. Rank and score keep their default of -1, so no score is shown.
  const auto row = AddRow(
      {.name = character ? character->NameSplit() : "", .car = car, .performanceIndex = race->GetIdealPI() + opponent.relativePI});
  if (character)
    row->SetAvatar(race->IsModeTakedown() ? character->GetTakedownIcon() : character->GetAvatar(), /*isResource=*/true);
}

void LoadingRaceModule::AddGhosts(const std::vector<Shared<DGhost>>& ghosts) {
  // Only the first maxOpponentsShown ghosts are looked at, and a null among them isn't replaced by
  // a later one.
  for (const Shared<DGhost>& ghost : ghosts | std::views::take(maxOpponentsShown)) {
    if (!ghost) continue;
    const auto row = AddRow({.name = ghost->userName,
        .car = ghost->DCar(),
        .descriptor = ghost->VehicleDescriptor(),
        .performanceIndex = ghost->carPI});
    ghost->LoadAvatar(To<&LeaderboardEntry::SetAvatar>(row.Get()));
  }
}

void LoadingRaceModule::ShowOpponents() {
  txtTooManyRacers->object->SetActive(false);
  playersContainer->object->SetActive(true);
  constexpr Mode modesWithOpponents[] = {Mode::RaceGhost, Mode::RaceAI, Mode::Catchup, Mode::RaceWildcard};
  const bool hasOpponents = std::ranges::count(modesWithOpponents, race->raceMode) > 0;
  // These modes have nobody to list but the leaders of a challenge, so outside a challenge the
  // list stays empty.
  if (!hasOpponents) {
    if (currentChallenge) ShowLeaderboard();
    return;
  }
  const auto ghosts = race->gameMode ? race->gameMode->GetOpponentGhosts() : std::vector<Shared<DGhost>>();
  AddGhosts(ghosts);
  // Recorded ghosts take precedence. The opponents in the race's data are listed only if there
  // isn't a single ghost.
  if (ghosts.empty())
    for (const auto& opponent : race->raceOpponents | std::views::take(maxOpponentsShown)) {
      if (opponent) AddNamedOpponent(*opponent);
      else LogError("LoadingRaceModule::CreateOpponents Opponent: [] not found. Please validate opponent");
    }
  // Counts the same source that was listed above. With 8 drivers, 5 are listed and the label
  // speaks of 3 more; with 5 or fewer it stays hidden.
  const size_t count = ghosts.empty() ? race->raceOpponents.size() : ghosts.size();
  if (count > maxOpponentsShown) ShowCountOfOthers(count - maxOpponentsShown);
}

void LoadingRaceModule::ShowCountOfOthers(size_t count) {
  txtTooManyRacers->object->SetActive(true);
  // Done after the rows have been added, as a row copied later could end up behind the label.
  txtTooManyRacers->object->SetAsLastSibling();
  txtTooManyRacers->SetText(UICopy::Loading_MoreRacers()->Vars(count));
}

void LoadingRaceModule::ShowLeaderboard() {
  if (!currentChallenge->ShowGhosts() && !isTakedownChallenge) return;
  // Remembered during the loop and moved only after it, since rows added later could otherwise
  // follow the player's.
  Ref<SceneObject> ownRow;
  constexpr int leadersShown = 3;
  for (int rank = 1; rank <= leadersShown; ++rank) {
    // TopPlayers must have at least three places, of which some may be null. A null place is
    // skipped without renumbering: if only the first and third are taken, the rows show ranks 1
    // and 3.
    const auto& player = currentChallenge->TopPlayers()[size_t(rank - 1)];
    if (!player) continue;
    const bool isYou = player->UserID() == Storage::User().UserID();
    const auto row = AddRow({.rank = rank,
        .name = player->UserName(),
        .car = player->Car(),
        .descriptor = player->CarDisplay(),
        .performanceIndex = player->CarPI(),
        .score = player->Score(),
        .isYou = isYou});
    player->GetAvatar(To<&LeaderboardEntry::SetAvatar>(row.Get()));
    if (isYou) ownRow = row->object;
  }
  if (ownRow) ownRow->SetAsLastSibling();  // below the leaders: the large row above the list already shows the player
}

void LoadingRaceModule::ShowHeader() {
  leaderboardLabel->object->SetActive(!entries.empty());
  // Heads the column of scores, which only a challenge has.
  scoreLabel->object->SetActive(currentChallenge && !entries.empty());
  leaderboardLabel->SetText((currentChallenge ? UICopy::General_Leaderboard() : UICopy::Loading_Opponents())->copy());
  const Row<DCopy> distance = UICopy::GameMode_DailyChallenge();  // its text is "Distance"
  // Both branches of the conditional need a common type, hence the explicit Row<DCopy>.
  scoreLabel->SetText((isTakedownChallenge ? Row<DCopy>(UICopy::GameEnd_Points()) : distance)->copy());
}

}  // namespace UI
