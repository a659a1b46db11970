#pragma once
#include <cstdint>
#include <optional>
#include <string>

class DServerCall;

// A named text of the profile that is synchronised with the server: the settings, the tutorial's progress … While the two copies
// differ, the next server call includes the local one.
class MiscData {
 public:
  explicit MiscData(const std::string& id) : ID(id) {}

  const std::string ID;
  using Text = std::optional<std::string>;  // nullopt: never set. Stored as "", so after a restart, an empty text is nullopt.
  const Text& AppData() const { return appData; }
  bool IsChanged() const { return appData != serverData; }
  // True if a response with `serverText` doesn't contain the last local change yet, so that the local text has to stay.
  // call: the call that was answered.
  bool IsNewerThan(const std::string& serverText, const DServerCall& call) const;

  void SetData(const Text& data);            // a local change
  void SetDataFromServer(const Text& data);  // replaces both copies
  // Keeps the local change, which the next call sends. For responses that are older than the change.
  void SetOnlyServerCopy(const Text& data);
  void LoadCache();
  void DeleteCache() const;

 private:
  std::string Key(const char* suffix) const { return "miscData_" + ID + "_" + suffix; }
  void SetCache() const;     // stores both copies on the device
  Text serverData;           // the copy that the server has, as far as this device knows
  Text appData;              // this device's copy
  int64_t changeNumber = 0;  // when this device last changed the data, as a Server::NextSequenceNumber()
};
