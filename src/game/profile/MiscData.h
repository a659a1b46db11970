#pragma once
#include <cstdint>
#include <optional>
#include <string>

class DServerCall;

// A named text of the profile that is synchronised with the server: the settings, the tutorial's progress … The game knows two
// copies: its own one, and the one that the server has. While they differ, the next server call sends the game's copy.
class MiscData {
 public:
  using Text = std::optional<std::string>;  // nullopt: never set. Stored as "", so after a restart, an empty text is nullopt.

  explicit MiscData(const std::string& id) : ID(id) {}

  const std::string ID;
  const Text& AppData() const { return appData; }  // the game's copy
  bool IsChanged() const { return appData != serverData; }
  // Returns true if the game's copy contains a change that the server didn't know when it sent this response.
  // serverText: the text in the response. call: the call that was answered.
  bool IsNewerThan(const std::string& serverText, const DServerCall& call) const;

  // ---- These functions also store both copies on the device.
  void SetData(const std::string& text);            // changes the game's copy
  void SetOnlyServerCopy(const std::string& text);  // keeps the game's copy, for responses that are older
  void SetDataFromServer(const std::string& text);  // replaces both copies

  void LoadCache();
  void DeleteCache() const;

 private:
  std::string Key(const char* suffix) const { return "miscData_" + ID + "_" + suffix; }
  void SetCache() const;

  Text serverData;
  Text appData;
  int64_t changeNumber = 0;  // when the game last changed its copy, as a Server::NextSequenceNumber()
};
