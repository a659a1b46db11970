// The player's name and picture. The picture belongs to a linked account and has an address, or is one of the game's own and has a
// number. The stored source of the game's own pictures is always Guest.
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/UserData.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/assets/WebHelpers.h"

using engine::Value;

// Keeps track of the picture in use and delivers it as a texture on request. A stored source, a
// stored address and inBuiltAvatarID describe the picture together: UpdateAvatar sets them from
// the player's data, and StoreAvatarThen sets them once the server has accepted a choice.
// GetProfileAvatar reads them and answers through its callback, at once for the game's own
// pictures and after a download for the others.
SocialNetworkID UserData::AvatarSource() const { return Get("account_avatarSource", SocialNetworkID::None); }

// ---- loading the picture

void UserData::UpdateAvatar(const Value& data) {
  if (!data["avatarSource"].IsNumber()) return;
  const auto source = SocialNetworkID(data["avatarSource"].AsInt());
  const std::string& image = data["image"].AsText();
  const int avatarID = data["avatar"].AsInt();
  // A linked account without an address counts as in-built too: Facebook with an empty image and
  // avatar 4 is stored as Guest, no address and number 4.
  const bool isInBuilt = source < SocialNetworkID::Facebook || image.empty();
  const bool isOtherPicture = isInBuilt ? avatarID != inBuiltAvatarID : image != AvatarUrl();
  // Must run before the new values are stored, since it compares with the old ones and
  // DestroySocialAvatar clears the address and the number.
  if (source != AvatarSource() || isOtherPicture) DestroySocialAvatar();
  Set("account_avatarSource", isInBuilt ? SocialNetworkID::Guest : source);
  Set("account_avatarURL", isInBuilt ? "" : image);
  inBuiltAvatarID = isInBuilt ? avatarID : 0;
}

void UserData::GetProfileAvatar(const AvatarCallback& imageCallback) {
  const std::string url = AvatarUrl();
  if (UsesInBuiltAvatar()) return DeliverInBuiltAvatar(Assets::LoadInBuiltAvatar(inBuiltAvatarID), imageCallback);
  if (url.empty()) return DeliverInBuiltAvatar(Assets::avatarMissingTexture(), imageCallback);
  WebHelpers::LoadImageFromUrl(url, engine::To(this, [this, url, imageCallback](Texture image) {
    if (url != AvatarUrl()) return GetProfileAvatar(imageCallback);  // the player has chosen another picture in the meantime
    if (!image) return DeliverInBuiltAvatar(Assets::avatarMissingTexture(), imageCallback);
    profileAvatar = nullptr;
    imageCallback(image, /*isInBuilt=*/false);
  }));
}
void UserData::DeliverInBuiltAvatar(Texture texture, const AvatarCallback& imageCallback) {
  profileAvatar = texture;
  imageCallback(texture, /*isInBuilt=*/true);
}

void UserData::UnloadTexture() { Assets::UnloadResourcesTexture(std::exchange(profileAvatar, nullptr)); }
void UserData::DestroySocialAvatar() {
  UnloadTexture();
  inBuiltAvatarID = 0;
  Set("account_avatarURL", "");
}

// ---- changing name and picture on the server

void UserData::SetGuestName(int firstID, int lastID, int versionID, const Callback& callback) {
  // Stores nothing itself: AccountCall passes the response to OnUserDataReturned, and
  // UpdateAccount takes the name from its "displayName".
  AccountCall(Data_Common::ServerCalls().profileSetName(), {firstID, lastID, versionID}, callback);
}

void UserData::SetInBuiltAvatar(int inBuiltIndex, const Callback& onAvatarSetComplete) {
  // Numbers start at 1, because 0 in inBuiltAvatarID means that none is chosen: index 0 is sent
  // and stored as 1.
  const int avatarID = inBuiltIndex + 1;
  Data_Common::ServerCalls().profileSetAvatar()->Call(
      Value::List{avatarID}, StoreAvatarThen(SocialNetworkID::Guest, avatarID, onAvatarSetComplete));
}

UserData::Callback UserData::StoreAvatarThen(SocialNetworkID source, int avatarID, const Callback& callback) {
  // After an error the old picture stays. The callback runs last, so it can already request the
  // new picture.
  return engine::To(this, [this, source, avatarID, callback](Row<DServerCall> item, int error) {
    if (error == ErrorCode::SUCCESS) {
      DestroySocialAvatar();
      Set("account_avatarSource", source);
      Set("account_avatarURL", PictureUrlOf(source));
      inBuiltAvatarID = avatarID;
    }
    callback(item, error);
  });
}

// ---- not called by the game yet

SocialNetworkID UserData::NameSource() const { return Get("account_nameSource", SocialNetworkID::None); }

void UserData::SetSocialAvatar(SocialNetworkID network, Texture socialTexture, const Callback& onAvatarSetComplete) {
  if (!socialTexture || socialTexture == Assets::avatarMissingTexture())
    return onAvatarSetComplete(nullptr, ErrorCode::SOCIAL_IMAGE_NULL);
  // The avatar number is 0 because this picture is found by its address.
  Data_Common::ServerCalls().profileSetAvatarConnection()->Call(
      Value::List{int(network)}, StoreAvatarThen(network, /*avatarID=*/0, onAvatarSetComplete));
}
