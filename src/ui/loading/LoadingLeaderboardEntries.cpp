/*
 * Fills the rows of the loading screen that describe drivers. SetChallengeData stores the
 * challenge and the score, which SetUI then reads to decide what a row shows. Outside a challenge
 * that is the level of the car, if there is one; within a challenge it is the score, and a score
 * below 1 leaves out both. The player's row builds on the same steps and then adds the picture of
 * the car and the badge.
 */
#include "ui/loading/LoadingLeaderboardEntries.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/vehicle/assembly/CarThumbs.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

REGISTER(LoadingLeaderboardEntry);
REGISTER(LoadingLeaderboardEntryPlayer);

void LoadingLeaderboardEntry::Declare(Declaration& d) {
  LeaderboardEntry::Declare(d);
  OPTIONAL(carRarityIcon);
  OPTIONAL(modeIcon);
  OPTIONAL(carLevelLabel);
  OPTIONAL(scoreLabel);
}

void LoadingLeaderboardEntry::SetChallengeData(Shared<ChallengeInfo> challenge, int64_t challengeScore) {
  challengeInfo = challenge;
  score = challengeScore;
}

// Keeps the avatar loaded until LoadingRaceModule closes. Other views unload their avatars while the race loads, but this
// leaderboard stays visible.
void LoadingLeaderboardEntry::SetAvatar(Ref<Texture> texture, bool isResource) {
  if (isResource) Assets::RegisterKeepTextureLoaded(texture, /*keepLoaded=*/true);
  LeaderboardEntry::SetAvatar(texture, isResource);
}

void LoadingLeaderboardEntry::SetUI() {
  constexpr int maxExactRank = 999;
  SetBg();
  // Rank 999 is still written out; 1000 is the first to be shortened.
  if (rank <= maxExactRank) SetRankLabel();
  else SetMaxRankLabel();  // "1000+"
  SetOpponentLabel();
  SetCarLabel();
  SetCarPI();
  ShowScore();
  ShowCarLevel();
}

// Skips a part that is null, so callers needn't know which parts the template has.
template <class Part> static void SetShown(Ref<Part> optionalPart, bool isShown) {
  if (optionalPart) optionalPart->object->SetActive(isShown);
}

void LoadingLeaderboardEntry::ShowScore() {
  SetShown(scoreLabel, HasScore());
  SetShown(modeIcon, HasScore());
  // In a template without a score label, piValueLabel is left as it is, since nothing takes its
  // place.
  if (scoreLabel) SetShown(piValueLabel, !HasScore());  // both labels share a position
  // Past this line challengeInfo can't be null, as HasScore checks it.
  if (!HasScore()) return;
  const bool isTakedown = challengeInfo->DChallenge()->IsTakedown();
  if (modeIcon) modeIcon->SetSprite(isTakedown ? "race/Takedown" : "race/Distance");
  Write(scoreLabel, isTakedown ? StringHelpers::FormatValueCommas(double(score)) : StringHelpers::FormatDistance(float(score)));
}

void LoadingLeaderboardEntry::ShowCarLevel() {
  const bool hasLevel = !challengeInfo && carData;
  SetShown(carRarityIcon, hasLevel);
  SetShown(carLevelLabel, hasLevel);
  if (!hasLevel) return;
  if (carRarityIcon) carRarityIcon->SetSprite(carData->GetCarCardRarityBadgeImage());
  Write(carLevelLabel, std::to_string(GetCarLevel(carData)));
}

void LoadingLeaderboardEntryPlayer::Declare(Declaration& d) {
  LoadingLeaderboardEntry::Declare(d);
  FIELD(carThumb);
  FIELD(bestPB);
}
void LoadingLeaderboardEntryPlayer::SetUI() {
  LoadingLeaderboardEntry::SetUI();
  bestPB->object->SetActive(HasScore());
  // Has to follow the base class's SetUI, which writes a rank in any case, even the 0 that
  // LoadingRaceModule passes outside a challenge.
  rankLabel->object->SetActive(HasScore());
  if (carVisualOverride.IsEmpty()) CarThumbs::ShowPlayerCar(carThumb, carData);
  else CarThumbs::Show(carThumb, carData, &carVisualOverride);
}
