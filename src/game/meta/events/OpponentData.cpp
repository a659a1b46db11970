/*
 * Describes opponents by name, avatar and car, and builds the ghosts that stand for them or the
 * player in a race. The sign of the user id and a comparison with the local player's id decide
 * where names and avatars come from. Once an opponent has a ghost, its name and avatar are copied
 * from there, and leaderboard entries take over the car as well. Addresses of downloaded avatars
 * are collected in one set shared by all opponents, until DestroyOpponentAvatarTextures empties
 * it.
 */
#include "game/meta/events/OpponentData.h"
#include <set>
#include "core/RandomNorv.h"
#include "game/data/races/DOpponentSet.h"
#include "game/profile/Storage.h"
#include "game/profile/UserCarData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/race/modes/DGameMode.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/WebHelpers.h"
#include "toolkit/widgets/StringHelpers.h"

using engine::Shared;

static std::string ShownName(int64_t userID, const std::string& name) {
  return userID == Storage::User().UserID() ? DGhost::NameOfPlayer() : StringHelpers::FilterOutEmoji(name);
}

OpponentData::OpponentData(
    int64_t userID, const std::string& name, const std::string& countryCode, const std::string& avatarURL, int avatarID)
    : userID(userID), userName(ShownName(userID, name)), countryCode(countryCode), avatarURL(avatarURL), avatarID(avatarID) {}

void OpponentData::SetGhost(Shared<DGhost> to) {
  ghost = to;
  // A null ghost only removes the current one; the name and avatar copied from it stay.
  if (!ghost) return;
  userName = ghost->userName;
  avatarID = ghost->avatarID;
  avatarURL = ghost->imageURL;
}

// ---- avatars

void OpponentData::GetAvatar(const AvatarCallback& callback) const {
  if (!callback) return;
  const bool isPlayer = userID == Storage::User().UserID();
  const bool isComputer = userID < 0;  // avatarURL is then the name of an image
  // The order of the cases matters. A ghost comes first, even for the player, and computer
  // opponents must be handled before the download, because their avatarURL isn't a web address.
  // The built-in avatar is the last resort.
  if (ghost) ghost->LoadAvatar(callback);
  else if (isPlayer) Storage::User().GetProfileAvatar(callback);
  else if (isComputer) callback(Assets::LoadTexture(ResourceDirectory::uiOpponentAvatars, avatarURL), /*isBuiltIn=*/true);
  else if (!avatarURL.empty()) GetOpponentAvatarTexture(avatarURL, callback);
  else callback(Assets::LoadInBuiltAvatar(avatarID), /*isBuiltIn=*/true);
}

static engine::Static<std::set<std::string>> downloadedAvatars;  // addresses

void OpponentData::GetOpponentAvatarTexture(const std::string& url, const AvatarCallback& callback) {
  if (url == Storage::User().AvatarUrl()) return Storage::User().GetProfileAvatar(callback);  // the profile already has the picture
  // Recorded only after the check above, so the profile's own picture isn't forgotten along with
  // those of the opponents.
  downloadedAvatars.insert(url);
  WebHelpers::LoadImageFromUrl(url, engine::Then([callback](engine::Ref<engine::Texture> image) {
    // If no image arrives, the callback gets the placeholder, with the flag set to true because
    // that is one of the game's own images.
    callback(image ? image : Assets::avatarMissingTexture(), /*isBuiltIn=*/!image);
  }));
}

void OpponentData::DestroyOpponentAvatarTextures() {
  for (auto& url : downloadedAvatars) WebHelpers::ForgetImage(url);
  downloadedAvatars.clear();
}

// ---- the player in a race

Shared<DGhost> OpponentData::GetPlayerGhost(Row<DRace> race, float initialDamage) {
  // The race must not be null and must have a game mode, since both are used unchecked.
  const Row<DGameMode> mode = race->gameMode;
  UserData& user = Storage::User();
  const int performanceIndex = mode->GetPlayerCarPI(race);
  const auto ghost = engine::MakeShared<DGhost>(user.UserID(), user.DisplayName(), mode->GetPlayerCar(race), performanceIndex);
  ghost->SetPlayersAvatar();
  ghost->initalDamage = initialDamage;

  const auto upgrades = mode->GetPlayerCarUpgradeData(race);
  // The bonus is applied before the upgrades are handed over, so the ghost is set up with the
  // boosted values.
  upgrades->ApplyPowerupBonus(user.ProgressData().racePowerups);
  ghost->SetUpgradeData(upgrades);
  return ghost;
}

// ---- entries of leaderboards

void OpponentLeaderboardData::SetGhost(Shared<DGhost> to) {
  OpponentData::SetGhost(to);
  // Without a ghost, the entry keeps its previous car and performance index.
  if (to) SetCarData(to->VehicleDescriptor(), to->carPI);
}

void OpponentLeaderboardData::OverrideCarData(UserCarData& carData) {
  SetCarData(carData.CarCustomiseData(), carData.CurrentPerformanceIndex());
}

Shared<OpponentLeaderboardData> OpponentLeaderboardData::BuildFromPlayerData() {
  UserData& user = Storage::User();
  return engine::MakeShared<OpponentLeaderboardData>(
      user.UserID(), user.DisplayName(), user.CountryCode(), user.AvatarUrl(), user.InBuiltAvatarID());
}

// With a playerPI of 500, a difference of 10 and another 5 from the set, relativePI is 15 and the
// ghost's car gets 515.
Shared<OpponentLeaderboardData> OpponentLeaderboardData::GenerateAIOpponent(
    int playerPI, const DOpponentSet& opponentSet, int characterIndex, int score, int minRelativePI, int maxRelativePI) {
  const int difference = RandomNorv::RangeWithNewSeed(minRelativePI, maxRelativePI);
  const int relativePI = opponentSet.GetRelativePI(difference);  // adds another random number, from the range of the set
  const Row<DOpponentCharacter> character = opponentSet.GetCharacter(characterIndex);
  const Descriptor car = opponentSet.GetCarVisuals(characterIndex, playerPI, relativePI);

  // Subtracting from -1 keeps index 0 negative: index 0 gives -1, index 3 gives -4. An id of 0
  // wouldn't count as a computer opponent.
  const int64_t computerID = -1 - int64_t(characterIndex);  // any negative number marks a computer opponent
  const auto opponent = engine::MakeShared<OpponentLeaderboardData>(
      computerID, character->Name(), character->countryCode, /*avatarURL=*/"", /*avatarID=*/0);  // the ghost has the avatar
  opponent->UpdateScore(score);
  opponent->CharacterIndex = characterIndex;

  const auto ghost = engine::MakeShared<DGhost>(opponent->userID, opponent->userName, car, playerPI + relativePI);
  ghost->SetAvatar(/*avatarUrl=*/"", character->avatarImage, /*avatarIndex=*/0);
  // This must come after SetAvatar, because it copies the ghost's avatar, car and performance
  // index into the entry.
  opponent->SetGhost(ghost);
  return opponent;
}
