// The player's accounts at social networks. The game doesn't show their names and pictures yet.
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/WebHelpers.h"

using engine::Value;

// Gives the ids of the linked accounts and gets their names and pictures from the server.
// GetUserNames and LoadAllSocialAvatars make a call through GetConnections only if something is
// missing, and otherwise finish at once. ParseConnection puts each name into the stored profile,
// and the picture's address and texture into socialAccounts.
std::string UserData::IDOf(SocialNetworkID network) const {
  switch (network) {
    case SocialNetworkID::Facebook: return FacebookID();
    case SocialNetworkID::GooglePlay: return GooglePlayID();
    case SocialNetworkID::GameCenter: return GameCenterID();
    default: return "";
  }
}

// ---- not called by the game yet: names and pictures

static constexpr SocialNetworkID networks[] = {SocialNetworkID::Facebook, SocialNetworkID::GooglePlay, SocialNetworkID::GameCenter};

// Returns the key of the stored name. FacebookUserName and its neighbours in UserData.h read the same keys.
static const char* NameKey(SocialNetworkID network) {
  switch (network) {
    case SocialNetworkID::Facebook: return "account_facebookName";
    case SocialNetworkID::GooglePlay: return "account_googleName";
    default: return "account_gamecenterName";
  }
}
std::string UserData::UserNameOf(SocialNetworkID network) const { return Get(NameKey(network), ""); }
UserData::Texture UserData::GetSocialAvatar(SocialNetworkID network) const {
  const auto found = socialAccounts.find(network);
  return found == socialAccounts.end() ? nullptr : found->second.avatar;
}

void UserData::GetUserNames(const Callback& callback) {
  // An empty id means that the network isn't linked, so its missing name doesn't matter.
  const bool isNameMissing =
      std::ranges::any_of(networks, [this](auto network) { return !IDOf(network).empty() && UserNameOf(network).empty(); });
  // Even if all names are stored, the first request asks the server, which updates names that have
  // changed.
  if (gotUsernames && !isNameMissing) return FinishWithoutCall(callback);
  GetConnections(callback, Pictures::Skip);
}

void UserData::LoadAllSocialAvatars(const Callback& callback) {
  // Game Center has no pictures.
  const bool isPictureMissing = std::ranges::any_of(networks, [this](auto network) {
    // A failed download leaves no texture, so the next request asks the server again.
    return network != SocialNetworkID::GameCenter && !IDOf(network).empty() && !GetSocialAvatar(network);
  });
  if (!isPictureMissing) return FinishWithoutCall(callback);
  GetConnections(callback, Pictures::Load);
}

// Answers a request whose result is known already. Listeners are notified as after a call, so that callers needn't know whether
// there was one.
void UserData::FinishWithoutCall(const Callback& callback) {
  // There is no call to pass on, so callbacks must accept a null row even with SUCCESS.
  callback(nullptr, ErrorCode::SUCCESS);
  OnUserInfoChanged();
}

void UserData::GetConnections(const Callback& callback, Pictures pictures) {
  const Row<DServerCall> call = Data_Common::ServerCalls().profileGetConnections();
  call->Call(Value::List(), engine::To(this, [this, pictures, callback](Row<DServerCall> item, int error) {
    // Set after an error too: from then on, only a missing name makes GetUserNames ask again.
    gotUsernames = true;
    if (error == ErrorCode::SUCCESS)
      for (const Value& entry : item->GetList("results")) ParseConnection(entry, pictures);
    // The names are stored by now, but pictures may still be loading.
    callback(item, error);
    OnUserInfoChanged();
  }));
}
void UserData::ParseConnection(const Value& entry, Pictures pictures) {
  const auto network = SocialNetworkID(entry["typeID"].AsInt());
  const bool isKnown = std::ranges::count(networks, network);
  // Without this check, NameKey would store the name of an unknown network under Game Center's
  // key.
  if (!isKnown) return;
  Set(NameKey(network), entry["display"].AsText());
  SocialAccount& account = socialAccounts[network];
  const std::string& url = entry["image"].AsText();
  // A new address drops the old texture, so GetSocialAvatar can't return the previous picture.
  // With the same address the texture stays and isn't loaded again.
  if (url != account.url) account = {.url = url, .avatar = nullptr};
  // With Skip, the address is kept without a texture, so a later LoadAllSocialAvatars still finds
  // the picture missing and loads it.
  if (url.empty() || account.avatar || pictures == Pictures::Skip) return;
  WebHelpers::LoadImageFromUrl(url, engine::To(this, [this, network](Texture image) {
    socialAccounts[network].avatar = image;
    // Each picture arrives separately, so listeners are notified for each one, in addition to the
    // notification in GetConnections.
    OnUserInfoChanged();
  }));
}

void UserData::SetSocialAvatar(SocialNetworkID network, Texture socialTexture, const Callback& onAvatarSetComplete) {
  if (!socialTexture || socialTexture == Assets::avatarMissingTexture())
    return onAvatarSetComplete(nullptr, ErrorCode::SOCIAL_IMAGE_NULL);
  SetAvatar(network, socialTexture, /*avatarID=*/0, Data_Common::ServerCalls().profileSetAvatarConnection(), {int(network)},
      onAvatarSetComplete);
}
