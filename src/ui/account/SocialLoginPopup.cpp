/*
 * Shows two accounts side by side, the current player's and the one linked to a social network, so
 * that the player can compare them. ShowSocialLoginPopup turns each into a PlayerSummary, one from
 * the local user data and one from the server's values. ShowPlayer writes both in the same way, so
 * the two containers in the template need children with the same names.
 */
#include "ui/account/SocialLoginPopup.h"
#include "core/UnbiasedTime.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "game/data/cars/DCar.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/events/OpponentData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/UIPopupManager.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI::Popups {

REGISTER(SocialLoginPopup);

void SocialLoginPopup::Declare(Declaration& d) {
  MessagePopup::Declare(d);
  FIELD(playerInfo);
  FIELD(otherInfo);
}

void SocialLoginPopup::ShowPlayer(Ref<SceneObject> container, const PlayerSummary& summary, const OpponentData& avatarOwner) {
  const auto write = [&](const char* label, const std::string& text) {
    container->FindDescendant(label)->Get<TextLabel>()->SetText(text);
  };
  const int allCars = DCar::GetAllCarsCount(CarFilterOptions::IncludeSpecialEvent());
  write("Name", summary.name);
  write("Level", StringHelpers::FormatValueCommas(summary.level));
  write("Cash", StringHelpers::FormatValueCommas(summary.cash));
  write("Gold", StringHelpers::FormatValueCommas(summary.gold));
  write("Respect", StringHelpers::FormatValueCommas(summary.respect));
  write("Cars", std::to_string(summary.cars) + "/" + std::to_string(allCars));

  // Hides the line if the time is unknown. That includes the current player, whose summary leaves
  // lastPlayed unset.
  container->FindDescendant("LastPlayed")->SetActive(summary.lastPlayed.has_value());
  if (summary.lastPlayed) {
    // Divides as double, so that fractions of a second aren't cut off and large tick counts keep
    // their precision. If the other account's time lies slightly ahead of this clock, the result
    // is negative and is shown as 0.
    const float seconds = float(double(UnbiasedTime::Now() - *summary.lastPlayed) / Clock::TicksPerSecond);
    write("Ago", UICopy::Popup_Social_Ago()->Vars(StringHelpers::FormatTimeGreatestDHMSNoBold(std::max(seconds, 0.f))));
  }

  const auto image = container->FindDescendant("Avatar")->Get<RawImage>();
  // The texture may arrive after the popup has closed, so the image is checked first. If there is
  // no texture, a placeholder is shown.
  avatarOwner.GetAvatar(To(image.Get(), [image](Ref<Texture> texture, bool) {
    if (image) image->SetTexture(texture ? texture : Assets::avatarMissingTexture());
  }));
}

SocialLoginPopup::PlayerSummary SocialLoginPopup::SummaryOfCurrentPlayer(Row<DGameMode> versus) {
  UserData& user = Storage::User();
  // There may be no versus info for this mode; the respect is then shown as 0.
  const auto versusInfo = user.ProgressData().GetVersusInfo(versus);
  return {.name = user.DisplayName(),
      .level = user.UserLevel(),
      .cars = int(user.GarageData().StoredCars().size()),
      .cash = user.Cash(),
      .gold = user.Gold(),
      .respect = versusInfo ? int(versusInfo->Score()) : 0};
}

SocialLoginPopup::PlayerSummary SocialLoginPopup::SummaryOfOtherPlayer(const Value& otherUser, Row<DGameMode> versus) {
  PlayerSummary summary{.name = otherUser["userDisplayName"].AsText(),
      .level = otherUser["c_Level"].AsInt(),
      .cars = otherUser["carCount"].AsInt(),
      .cash = otherUser["c_Cash"].AsInt(),
      .gold = otherUser["c_Gold"].AsInt(),
      .respect = otherUser["versus"][versus->id]["score"].AsInt()};
  const int64_t lastConnected = otherUser["userLastConnected"].AsLong();  // s since 1970; 0: unknown
  // Converts seconds to ticks: 86400 gives the moment one day after the epoch. A value of 0 leaves
  // lastPlayed empty, as it would otherwise appear as a visit in 1970.
  if (lastConnected) summary.lastPlayed = Clock::UnixEpoch + lastConnected * Clock::TicksPerSecond;
  return summary;
}

void SocialLoginPopup::ShowSocialLoginPopup(
    const Value& otherUser, const std::string& network, const ClosedCallback& popupClosedCallback) {
  const auto popup = UIPopupManager::CreatePopup<SocialLoginPopup>(UIPopupType::SocialLogin);
  // Without a popup the callback isn't called either.
  if (!popup) return;
  const Row<DGameMode> versus = Data_Gameplay::Versus().Versus_4p();

  // ShowPlayer loads avatars through OpponentData, so the current player is wrapped in one as
  // well.
  ShowPlayer(popup->playerInfo, SummaryOfCurrentPlayer(versus), *OpponentLeaderboardData::BuildFromPlayerData());

  const OpponentData avatarOwner(  // id, name and country aren't needed to load the avatar
      /*userID=*/0, /*userName=*/"", /*countryCode=*/"", otherUser["userAvatarImage"].AsText(), otherUser["userAvatar"].AsInt());
  ShowPlayer(popup->otherInfo, SummaryOfOtherPlayer(otherUser, versus), avatarOwner);
  popup->otherInfo->FindDescendant("Caption")->Get<TextLabel>()->SetText(network);

  // Comes last, so that both summaries are already filled in when the base class takes over.
  popup->OnInitialise(popupClosedCallback);
}

}  // namespace UI::Popups
