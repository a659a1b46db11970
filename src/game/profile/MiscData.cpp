#include "game/profile/MiscData.h"
#include "game/profile/Storage.h"
#include "game/profile/server/Server.h"

bool MiscData::IsNewerThan(const std::string& serverText, const DServerCall& call) const {
  const bool wasCalledBeforeChange = call.GetServer().IsOlderThan(changeNumber);
  const bool isRepetition = serverText == serverData;  // the server still has the old text, so it hasn't received the change
  return wasCalledBeforeChange || (IsChanged() && isRepetition);
}

void MiscData::SetData(const Text& data) {
  appData = data;
  changeNumber = Server::NextSequenceNumber();
  SetCache();
}
void MiscData::SetOnlyServerCopy(const Text& data) {
  serverData = data;
  SetCache();
}
void MiscData::SetDataFromServer(const Text& data) {
  appData = data;
  SetOnlyServerCopy(data);
}

void MiscData::SetCache() const {
  Storage::Set(Key("server"), serverData.value_or(""));
  Storage::Set(Key("local"), appData.value_or(""));
}
void MiscData::LoadCache() {
  const auto read = [](const std::string& key) -> Text {
    const std::string text = Storage::Get(key, "");
    return text.empty() ? Text() : text;
  };
  serverData = read(Key("server"));
  appData = read(Key("local"));
}
void MiscData::DeleteCache() const {
  Storage::Delete(Key("local"));
  Storage::Delete(Key("server"));
}
