/*
 * Keeps the ids and names of linked accounts in Storage, but their pictures and gotUsernames only
 * in memory. Ids come from the player's profile through ParseLinkedAccounts. Names and picture
 * addresses come from one server call that GetUserNames and LoadAllSocialAvatars share; each
 * picture is then downloaded separately. Listeners hear of the call's end first and of each
 * picture later.
 */
#include "game/profile/LinkedAccounts.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/profile/server/ErrorCode.h"
#include "toolkit/assets/WebHelpers.h"

using engine::Value;

static constexpr SocialNetworkID networks[] = {SocialNetworkID::Facebook, SocialNetworkID::GooglePlay, SocialNetworkID::GameCenter};

// The storage keys of an account's id and name.
struct AccountKeys {
  const char* id;
  const char* name;
};
// Any value other than the first two gets the Game Center keys, so a network number from outside
// must be checked before it is passed in.
static AccountKeys KeysOf(SocialNetworkID network) {
  switch (network) {
    case SocialNetworkID::Facebook: return {.id = "account_facebook", .name = "account_facebookName"};
    case SocialNetworkID::GooglePlay: return {.id = "account_google", .name = "account_googleName"};
    default: return {.id = "account_gamecenter", .name = "account_gamecenterName"};
  }
}
std::string LinkedAccounts::IDOf(SocialNetworkID network) { return Storage::Get(KeysOf(network).id, ""); }
std::string LinkedAccounts::UserNameOf(SocialNetworkID network) { return Storage::Get(KeysOf(network).name, ""); }

// Looks only at the other networks. With Facebook and Google Play linked, disconnecting Facebook
// gives false; with Facebook alone, it gives true.
bool LinkedAccounts::WillDisconnectRevertToGuest(SocialNetworkID network) const {
  return std::ranges::none_of(networks, [&](auto other) { return other != network && IsLinked(other); });
}

void LinkedAccounts::ParseLinkedAccounts(const Value& profile) {
  const auto store = [&](SocialNetworkID network, const char* member) {
    // Despite the members' names, their text is stored as the account's id. A member that is
    // missing or isn't text leaves the stored id alone, so parsing a profile never unlinks an
    // account.
    if (profile[member].IsText()) Storage::Set(KeysOf(network).id, profile[member].AsText());
  };
  store(SocialNetworkID::Facebook, "hasFacebook");
  store(SocialNetworkID::GooglePlay, "hasGoogle");  // only sent by servers other than the game's own
  // Shares its key with the line before, so this member wins if both are sent.
  store(SocialNetworkID::GooglePlay, "hasGooglePlay");
  store(SocialNetworkID::GameCenter, "hasApple");
}

void LinkedAccounts::DeleteLinkedAccounts() {
  for (const SocialNetworkID network : networks) {
    Storage::Delete(KeysOf(network).id);
    Storage::Delete(KeysOf(network).name);
  }
  pictures.clear();
  // Makes the next GetUserNames ask the server, even if no name is missing.
  gotUsernames = false;
}

// ---- not called by the game yet: names and pictures

void LinkedAccounts::GetUserNames(const Callback& callback) {
  const bool isNameMissing =
      std::ranges::any_of(networks, [](auto network) { return IsLinked(network) && UserNameOf(network).empty(); });
  // The first request goes to the server even if all names are stored, which refreshes them. After
  // that, only a linked account without a name causes another call.
  if (gotUsernames && !isNameMissing) return FinishWithoutCall(callback);
  GetConnections(callback, LoadPictures::No);
}

void LinkedAccounts::LoadAllSocialAvatars(const Callback& callback) {
  constexpr std::array networksWithPictures{SocialNetworkID::Facebook, SocialNetworkID::GooglePlay};
  // An account for which the server sends no picture address keeps counting as missing, so each
  // request for it calls the server.
  const bool isPictureMissing =
      std::ranges::any_of(networksWithPictures, [this](auto network) { return IsLinked(network) && !pictures[network].texture; });
  if (!isPictureMissing) return FinishWithoutCall(callback);
  GetConnections(callback, LoadPictures::Yes);
}

// Answers a request whose result is known already. Listeners are notified as after a call, so that callers needn't know whether
// there was one.
void LinkedAccounts::FinishWithoutCall(const Callback& callback) {
  // Runs before the requesting method returns, and with a null item in spite of the success.
  callback(nullptr, ErrorCode::SUCCESS);
  OnUserInfoChanged();
}

void LinkedAccounts::GetConnections(const Callback& callback, LoadPictures loadPictures) {
  const Row<DServerCall> call = Data_Common::ServerCalls().profileGetConnections();
  call->Call(Value::List(), engine::To(this, [this, loadPictures, callback](Row<DServerCall> item, int error) {
    gotUsernames = true;
    if (error == ErrorCode::SUCCESS)
      for (const Value& entry : item->GetList("results")) ParseConnection(entry, loadPictures);
    // Names are stored by now, but pictures may still be loading; each of them triggers
    // OnUserInfoChanged again when it arrives.
    callback(item, error);
    OnUserInfoChanged();
  }));
}

void LinkedAccounts::ParseConnection(const Value& entry, LoadPictures loadPictures) {
  const auto network = SocialNetworkID(entry["typeID"].AsInt());
  const bool isKnown = std::ranges::count(networks, network);
  // Must come before KeysOf, which would file an unknown network's name under Game Center.
  if (!isKnown) return;
  Storage::Set(KeysOf(network).name, entry["display"].AsText());

  Picture& picture = pictures[network];
  const std::string& url = entry["image"].AsText();
  // A new address drops the old texture, so that it can't pass for the new picture. With the same
  // address the texture is kept, and the next line skips the download.
  if (url != picture.url) picture = {.url = url, .texture = nullptr};
  if (url.empty() || picture.texture || loadPictures == LoadPictures::No) return;
  WebHelpers::LoadImageFromUrl(url, engine::To(this, [this, network](Texture image) {
    // Looks the entry up again instead of capturing the reference, which DeleteLinkedAccounts
    // would invalidate by clearing the map during the download.
    pictures[network].texture = image;
    OnUserInfoChanged();
  }));
}
