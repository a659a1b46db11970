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

// The player's picture comes either from a social network, which has an address for it, or from the game, which identifies it by a
// number. In the second case, the stored source is always Guest.
void UserData::UpdateAvatar(const Value& data) {
  if (!data["avatarSource"].IsNumber()) return;
  const auto source = SocialNetworkID(data["avatarSource"].AsInt());
  const std::string& image = data["image"].AsText();
  const int avatarID = data["avatar"].AsInt();
  const bool isInBuilt = source < SocialNetworkID::Facebook || image.empty();
  const bool isOtherPicture = isInBuilt ? avatarID != inBuiltAvatarID : image != AvatarUrl();
  if (source != AvatarSource() || isOtherPicture) DestroySocialAvatar();
  Set("account_avatarSource", isInBuilt ? SocialNetworkID::Guest : source);
  Set("account_avatarURL", isInBuilt ? "" : image);
  inBuiltAvatarID = isInBuilt ? avatarID : 0;
}

void UserData::GetProfileAvatar(const AvatarCallback& imageCallback) {
  const std::string url = AvatarUrl();
  if (UsesInBuiltAvatar()) return UseAvatar(Assets::LoadInBuiltAvatar(inBuiltAvatarID), AvatarOrigin::Game, imageCallback);
  if (url.empty()) return UseMissingAvatar(imageCallback);
  WebHelpers::LoadImageFromUrl(url, engine::To(this, [this, url, imageCallback](Texture image) {
    if (url != AvatarUrl()) return GetProfileAvatar(imageCallback);  // the player has chosen another picture in the meantime
    if (image) UseAvatar(image, AvatarOrigin::Download, imageCallback);
    else UseMissingAvatar(imageCallback);
  }));
}
void UserData::UseMissingAvatar(const AvatarCallback& imageCallback) {
  UseAvatar(Assets::avatarMissingTexture(), AvatarOrigin::Game, imageCallback);
}
void UserData::UseAvatar(Texture texture, AvatarOrigin origin, const AvatarCallback& imageCallback) {
  profileAvatar = texture;
  isResourceAsset = origin == AvatarOrigin::Game;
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
    SocialNetworkID source, Texture texture, int avatarID, Row<DServerCall> call, Value::List values, const Callback& callback) {
  call->Call(std::move(values), engine::To(this, [this, source, texture, avatarID, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) {
      DestroySocialAvatar();  // removes the previous picture
      Set("account_avatarSource", source);
      Set("account_avatarURL", socialAccounts[source].url);
      profileAvatar = texture ? texture : Assets::avatarMissingTexture();
      inBuiltAvatarID = avatarID;
    }
    callback(item, error);
  }));
}
