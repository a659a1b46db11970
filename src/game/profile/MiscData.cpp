/*
 * Both copies are written to the device after a change to either, so LoadCache can restore an
 * unsent change after a restart, though without its change number.
 */
#include "game/profile/MiscData.h"
#include "game/profile/Storage.h"
#include "game/profile/server/Server.h"

bool MiscData::IsNewerThan(const std::string& serverText, const DServerCall& call) const {
  const bool hasChangedSinceCall = call.GetServer().IsOlderThan(changeNumber);
  // Comparing the texts also recognises a change that was loaded from the cache. With "A" as the
  // server's copy, "B" as the game's and "A" in the response, the result is true.
  const bool hasMissedChange = IsChanged() && serverText == serverData;  // the server still has the text from before the change
  return hasChangedSinceCall || hasMissedChange;
}

void MiscData::SetData(const std::string& text) {
  appData = text;
  changeNumber = Server::NextSequenceNumber();
  SetCache();
}

void MiscData::SetOnlyServerCopy(const std::string& text) {
  serverData = text;
  SetCache();
}

void MiscData::SetDataFromServer(const std::string& text) {
  // Equal copies make IsChanged() false.
  serverData = appData = text;
  SetCache();
}

// ---- local cache

void MiscData::SetCache() const {
  Storage::Set(Key("server"), serverData.value_or(""));
  Storage::Set(Key("local"), appData.value_or(""));
}

void MiscData::LoadCache() {
  const auto load = [](const std::string& key) -> Text {
    const std::string text = Storage::Get(key, "");
    return text.empty() ? Text() : text;
  };
  serverData = load(Key("server"));
  appData = load(Key("local"));
}

void MiscData::DeleteCache() const {
  Storage::Delete(Key("local"));
  Storage::Delete(Key("server"));
}
