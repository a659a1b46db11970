#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/WebHelpers.h"

using engine::Value;

void UserData::SetGuestName(int firstID, int lastID, int versionID, const Callback& callback) {
  AccountCall(Data_Common::ServerCalls().profileSetName(), {firstID, lastID, versionID}, callback);
}

// ---- current picture

void UserData::UpdateAvatar(const Value& data) {
  if (!data["avatarSource"].IsNumber()) return;
  const auto source = SocialNetworkID(data["avatarSource"].AsInt());
  const std::string& image = data["image"].AsText();
  const int index = data["avatar"].AsInt();
  const bool isInBuilt = source < SocialNetworkID::Facebook || image.empty();
  const bool hasChanged = source != AvatarSource() || (isInBuilt ? index != inBuiltAvatarID : image != AvatarUrl());
  if (hasChanged) DestroySocialAvatar();
  Set("account_avatarSource", isInBuilt ? SocialNetworkID::Guest : source);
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
  profileAvatar = nullptr;
  isResourceAsset = false;
}
void UserData::DestroySocialAvatar() {
  UnloadTexture();
  inBuiltAvatarID = 0;
  Set("account_avatarURL", std::string());
}

// ---- changing the picture on the server

void UserData::SetInBuiltAvatar(int inBuiltIndex, Texture inBuiltTexture, const Callback& onAvatarSetComplete) {
  const int avatarID = inBuiltIndex + 1;
  SetAvatar(SocialNetworkID::Guest, inBuiltTexture, avatarID, Data_Common::ServerCalls().profileSetAvatar(), {avatarID},
      onAvatarSetComplete);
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
