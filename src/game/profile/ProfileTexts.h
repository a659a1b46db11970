#pragma once
#include <string>
#include <vector>
#include "engine/core/OrderedMap.h"
#include "engine/core/Value.h"
#include "game/profile/MiscData.h"
#include "game/profile/server/DServerCall.h"

// The texts of the profile that are synchronised with the server ("miscellaneous data"): the settings, the tutorial's progress and
// so on. Part of UserProgressData.
class ProfileTexts {
 public:
  void SetMiscData(const std::string& id, const std::string& text);  // a local change, which the next server call sends
  void SetMiscDataChanged(const std::string& id, const engine::Value& data) { SetMiscData(id, engine::WriteJson(data)); }
  void SetMiscDataFromServer(const std::string& id, const std::string& text);

  bool IsRequiredToSendMiscData() const;                 // there are changes that the server doesn't know
  void GetMiscData(engine::Value::Map& callData) const;  // adds these changes to the parameters of a call
  void SendMiscDataIfRequired(const delegateLoaded& callback);
  void ParseMiscData(Row<DServerCall> call, int error);

 protected:
  void LoadMiscCache();
  void DeleteMiscCache();

 private:
  MiscData& MiscDataItem(const std::string& id);                                  // creates it if necessary
  static void ParseMiscDataItem(const std::string& id, const std::string& text);  // passes the text to the part that owns it
  void SetMiscCache() const;

  engine::OrderedMap<std::string, engine::Shared<MiscData>> miscData;
};
