#pragma once
#include <string>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/profile/MiscData.h"
#include "game/profile/server/DServerCall.h"

// All MiscData of the profile: texts that the game and the server synchronise. Each text belongs to a part of the profile, such as
// the settings, which changes its text here, and receives the server's changes. Part of UserProgressData.
class ProfileMiscData {
 public:
  // ---- changes by the game, which the next server call sends
  void SetMiscData(const std::string& id, const std::string& text);
  void SetMiscDataChanged(const std::string& id, const engine::Value& data) { SetMiscData(id, engine::WriteJson(data)); }
  bool IsRequiredToSendMiscData() const;                 // true if there are changes that the server doesn't know
  void GetMiscData(engine::Value::Map& callData) const;  // adds these changes to the parameters of a call, as "data"
  // Sends the changes without waiting for another call. Progress in missions is sent at the same time.
  void SendMiscDataIfRequired(const delegateLoaded& callback);

  // ---- changes by the server
  // Reads the texts in a response, except those that the game has changed since the call.
  void ParseMiscData(Row<DServerCall> call, int error);
  void SetMiscDataFromServer(const std::string& id, const std::string& text);  // sets a text that the server has already

 protected:
  void LoadMiscCache();
  void DeleteMiscCache();

 private:
  MiscData& MiscDataItem(const std::string& id);  // creates the item if necessary, with the texts stored on the device
  static void ParseMiscDataItem(const std::string& id, const std::string& text);  // passes a text to its part of the profile
  void SetMiscCache() const;  // stores the ids; each MiscData stores its texts itself

  engine::OrderedMap<std::string, engine::Shared<MiscData>> miscData;  // by id
};
