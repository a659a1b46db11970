#pragma once
#include <string>
#include <vector>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/profile/MiscData.h"
#include "game/profile/server/DServerCall.h"

// The texts of the profile that are synchronised with the server: the settings, the tutorial's progress and so on. In the code they
// are called MiscData. The game keeps two copies of each text: its own, and the one that the server has. While they differ, the
// next server call sends the game's own one. Part of UserProgressData.
class ProfileTexts {
 public:
  // Stores a text that the game has changed; the next server call sends it. SetMiscDataChanged writes the value as JSON.
  void SetMiscData(const std::string& id, const std::string& text);
  void SetMiscDataChanged(const std::string& id, const engine::Value& data) { SetMiscData(id, engine::WriteJson(data)); }
  // Replaces both copies, so that nothing is sent.
  void SetMiscDataFromServer(const std::string& id, const std::string& text);

  bool IsRequiredToSendMiscData() const;                        // there are changes that the server doesn't know
  void GetMiscData(engine::Value::Map& callData) const;         // adds these changes to the parameters of a call, as "data"
  void SendMiscDataIfRequired(const delegateLoaded& callback);  // sends them now; the same call also takes the progress in missions
  // Reads the texts in a response. Keeps local changes that are newer than the call.
  void ParseMiscData(Row<DServerCall> call, int error);

 protected:
  void LoadMiscCache();
  void DeleteMiscCache();

 private:
  MiscData& MiscDataItem(const std::string& id);  // creates it if necessary, with the text stored on the device
  static void ParseMiscDataItem(const std::string& id, const std::string& text);  // passes the text to the part that owns it
  void SetMiscCache() const;                                                      // stores all texts on the device

  engine::OrderedMap<std::string, engine::Shared<MiscData>> miscData;
};
