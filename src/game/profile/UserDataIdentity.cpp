#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/WebHelpers.h"

using engine::Value;
using enum SocialNetworkID;

static constexpr SocialNetworkID networks[] = {Facebook, GooglePlay, GameCenter};

std::string UserData::IDOf(SocialNetworkID network) const {
  switch (network) {
    case Facebook: return FacebookID();
    case GooglePlay: return GooglePlayID();
    case GameCenter: return GameCenterID();
    default: return "";
  }
}
static const char* NameKey(SocialNetworkID network) {
  switch (network) {
    case Facebook: return "account_facebookName";
    case GooglePlay: return "account_googleName";
    default: return "account_gamecenterName";
  }
}
std::string UserData::UserNameOf(SocialNetworkID network) const { return Get(NameKey(network), ""); }
UserData::Texture UserData::GetSocialAvatar(SocialNetworkID network) const {
  const auto found = socialAccounts.find(network);
  return found == socialAccounts.end() ? nullptr : found->second.avatar;
}

void UserData::SetGuestName(int firstID, int lastID, int versionID, const Callback& callback) {
  AccountCall(Data_Common::ServerCalls().profileSetName(), {firstID, lastID, versionID}, callback);
}
void UserData::ChangePassword(const std::string& oldPassword, const std::string& newPassword, const Callback& callback) {
  AccountCall(Data_Common::ServerCalls().profileSetPassword(), {oldPassword, newPassword}, callback);
}

// ---- current picture

void UserData::UpdateAvatar(const Value& data) {
  if (!data["avatarSource"].IsNumber()) return;
  const auto source = SocialNetworkID(data["avatarSource"].AsInt());
  const std::string& image = data["image"].AsText();
  const int index = data["avatar"].AsInt();
  const bool isInBuilt = source < Facebook || image.empty();
  const bool hasChanged = source != AvatarSource() || (isInBuilt ? index != inBuiltAvatarID : image != AvatarUrl());
  if (hasChanged) DestroySocialAvatar();
  Set("account_avatarSource", isInBuilt ? Guest : source);
  Set("account_avatarURL", isInBuilt ? "" : image);
  inBuiltAvatarID = isInBuilt ? index : 0;
}

void UserData::GetProfileAvatar(const AvatarCallback& imageCallback) {
  const std::string url = AvatarUrl();
  if (UsesInBuiltAvatar()) return UseResourceAvatar(Assets::LoadInBuiltAvatar(inBuiltAvatarID), imageCallback);
  if (url.empty()) return UseResourceAvatar(Assets::avatarMissingTexture(), imageCallback);
  WebHelpers::LoadImageFromUrl(url, engine::To(this, [this, imageCallback](Texture image) {
    if (image) UseDownloadedAvatar(image, imageCallback);
    else UseResourceAvatar(Assets::avatarMissingTexture(), imageCallback);
  }));
}
void UserData::UseResourceAvatar(Texture texture, const AvatarCallback& imageCallback) {
  profileAvatar = texture;
  isResourceAsset = true;
  imageCallback(profileAvatar, isResourceAsset);
}
void UserData::UseDownloadedAvatar(Texture texture, const AvatarCallback& imageCallback) {
  profileAvatar = texture;
  isResourceAsset = false;
  imageCallback(profileAvatar, isResourceAsset);
}
void UserData::UnloadTexture() {
  if (profileAvatar && isResourceAsset) Assets::UnloadResourcesTexture(profileAvatar);
  isResourceAsset = false;
}
void UserData::DestroySocialAvatar() {
  UnloadTexture();
  profileAvatar = nullptr;
  inBuiltAvatarID = 0;
  Set("account_avatarURL", std::string());
}

// ---- changing the picture on the server

void UserData::SetInBuiltAvatar(int inBuiltIndex, Texture inBuiltTexture, const Callback& onAvatarSetComplete) {
  SetAvatar(Guest, inBuiltTexture, inBuiltIndex + 1, Data_Common::ServerCalls().profileSetAvatar(), {inBuiltIndex + 1},
      onAvatarSetComplete);
}
void UserData::SetSocialAvatar(SocialNetworkID network, Texture socialTexture, const Callback& onAvatarSetComplete) {
  if (!socialTexture || socialTexture == Assets::avatarMissingTexture())
    return onAvatarSetComplete(nullptr, ErrorCode::SOCIAL_IMAGE_NULL);
  SetAvatar(
      network, socialTexture, 0, Data_Common::ServerCalls().profileSetAvatarConnection(), {int(network)}, onAvatarSetComplete);
}
void UserData::SetAvatar(
    SocialNetworkID source, Texture texture, int index, Row<DServerCall> call, Value::List values, const Callback& callback) {
  call->Call(std::move(values), engine::To(this, [this, source, texture, index, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) {
      DestroySocialAvatar();
      Set("account_avatarSource", source);
      Set("account_avatarURL", socialAccounts[source].url);
      profileAvatar = texture ? texture : Assets::avatarMissingTexture();
      inBuiltAvatarID = index;
    }
    callback(item, error);
  }));
}

// ---- linked accounts

void UserData::GetUserNames(const Callback& callback) {
  const bool isNameMissing =
      std::ranges::any_of(networks, [this](auto network) { return !IDOf(network).empty() && UserNameOf(network).empty(); });
  if (gotUsernames && !isNameMissing) return FinishWithoutCall(callback);
  GetConnections(callback, Pictures::Skip);
}

void UserData::LoadAllSocialAvatars(const Callback& callback) {
  const bool isPictureMissing = std::ranges::any_of(
      networks, [this](auto network) { return network != GameCenter && !IDOf(network).empty() && !GetSocialAvatar(network); });
  if (!isPictureMissing) return FinishWithoutCall(callback);
  GetConnections(callback, Pictures::Load);
}

void UserData::FinishWithoutCall(const Callback& callback) {
  callback(nullptr, ErrorCode::SUCCESS);
  OnUserInfoChanged();
}

void UserData::GetConnections(const Callback& callback, Pictures pictures) {
  const Row<DServerCall> call = Data_Common::ServerCalls().profileGetConnections();
  call->Call(Value::List(), engine::To(this, [this, pictures, callback](Row<DServerCall> item, int error) {
    gotUsernames = true;
    if (error == ErrorCode::SUCCESS)
      for (const Value& entry : item->GetList("results")) ParseConnection(entry, pictures);
    callback(item, error);
    OnUserInfoChanged();
  }));
}
void UserData::ParseConnection(const Value& entry, Pictures pictures) {
  const auto network = SocialNetworkID(entry["typeID"].AsInt());
  if (!std::ranges::count(networks, network)) return;
  Set(NameKey(network), entry["display"].AsText());
  SocialAccount& account = socialAccounts[network];
  const std::string& url = entry["image"].AsText();
  if (url.empty() || (url == account.url && account.avatar)) return;
  account.url = url;
  if (pictures == Pictures::Skip) return;
  WebHelpers::LoadImageFromUrl(url, engine::To(this, [this, network](Texture image) {
    socialAccounts[network].avatar = image;
    OnUserInfoChanged();
  }));
}
