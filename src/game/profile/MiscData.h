#pragma once
#include <optional>
#include <string>

class DServerCall;

// A named text that the profile keeps the same here and on the server: the settings, the tutorial's progress … It travels
// with the next call whenever the two copies differ.
class MiscData {
 public:
  explicit MiscData(const std::string& id) : ID(id) {}

  const std::string ID;
  using Text = std::optional<std::string>;  // none: never set
  const Text& AppData() const { return appData; }
  bool IsChanged() const { return appData != serverData; }
  // The answer tells what the server had before it heard of the last change here.
  bool IsNewerThan(const std::string& answer, const DServerCall& call) const;

  void SetData(const Text& data);  // changed here
  void SetDataFromServer(const Text& data);
  void SetServerData(const Text& data);  // what was changed here stays, and goes with the next call
  void LoadCache();
  void DeleteCache() const;

 private:
  std::string Key(const char* suffix) const { return "miscData_" + ID + "_" + suffix; }
  void SetCache() const;
  Text serverData, appData;
  int64_t change = 0;  // the number of the last one here
};
