#include "engine/storage/Settings.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Value.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/DurableFile.h"
#include "engine/storage/FileAsync.h"

namespace engine {

namespace {

// ---- the text of the file

// Key of the last entry, a checksum of the others. Without it, a damaged character, for example in the player's account, would go
// unnoticed.
constexpr const char* checksumKey = "";
std::string Checksum(const Value::Map& settings) { return ToHex(Md5(WriteJson(settings))); }

std::string FormatSettings(Value::Map settings) {
  const std::string checksum = Checksum(settings);
  settings[checksumKey] = checksum;
  return WriteJson(settings, /*indented=*/true);
}

// Throws if the text is damaged.
Value::Map ParseSettings(const std::string& text) {
  const Value json = ReadJson(text);
  if (!json.IsMap()) throw std::invalid_argument("it holds no settings");
  Value::Map settings = json.AsMap();
  if (!settings.contains(checksumKey)) return settings;  // written by hand, or by an earlier version of the game
  const std::string checksum = settings.at(checksumKey).AsText();
  settings.erase(checksumKey);
  if (checksum != Checksum(settings)) throw std::invalid_argument("its checksum is wrong");
  return settings;
}

// ---- the settings in memory, and their file

struct Store : StaticBase {  // not a Static, which would be cleared without writing its values
  Value::Map values;
  std::optional<DurableFile> file;  // empty until the settings are read
  bool areLatest = true;            // see Settings::AreLatest

  Shared<Task<>> writeTask;     // null if nothing is being written
  bool hasChanged = false;      // since the last write began
  bool hasWriteFailed = false;  // the last write

  void Open() {
    if (file) return;
    file.emplace(Files::DataFolder() + "/settings.json");
    const auto version = file->Read([this](const std::string& text) { values = ParseSettings(text); });
    areLatest = version != DurableFile::Version::Previous;
  }

  // Writes changes in the background. There is one write at a time, so that the latest values are written last.
  void EachFrame() {
    const bool isWriting = writeTask && !writeTask->IsComplete();
    if (isWriting) return;
    FinishWriting();
    if (hasChanged) StartWriting();
  }
  void StartWriting() {
    hasChanged = false;
    writeTask = FileAsync::Run([target = *file, settings = values] { target.Write(FormatSettings(settings)); });
  }
  void FinishWriting() {  // waits for the task, and logs its error
    if (!writeTask) return;
    writeTask->Wait();
    hasWriteFailed = writeTask->IsFailed();
    if (hasWriteFailed) LogError("the settings can't be stored: " + writeTask->Exception());
    writeTask = nullptr;
  }

  void Save() {
    FinishWriting();
    if (hasChanged || hasWriteFailed) StartWriting();  // after a failure, the disk may have space now
    FinishWriting();
  }
  void ResetValue() override {  // the next access reads the settings from the file again
    Save();
    hasWriteFailed = false;
    values.clear();
    file.reset();
  }
};
Store store;
const EveryFrame writeChanges([] { store.EachFrame(); });

Value::Map& Values() {
  store.Open();
  return store.values;
}

void Set(std::string_view key, Value value) {
  Value& current = Values()[key];
  if (current == value) return;
  current = std::move(value);
  store.hasChanged = true;
}

}  // namespace

bool Settings::Has(std::string_view key) { return Values().contains(key); }
int Settings::Count() { return int(Values().size()); }

std::string Settings::GetText(std::string_view key, std::string_view defaultValue) {
  auto found = Values().find(key);
  return found != Values().end() && found->second.IsText() ? found->second.AsText() : std::string(defaultValue);
}
int Settings::GetInt(std::string_view key, int defaultValue) {
  auto found = Values().find(key);
  return found != Values().end() && found->second.IsNumber() ? found->second.AsInt() : defaultValue;
}

void Settings::SetText(std::string_view key, std::string_view value) { Set(key, value); }
void Settings::SetInt(std::string_view key, int value) { Set(key, value); }

void Settings::Delete(std::string_view key) {
  if (Values().erase(key)) store.hasChanged = true;
}
void Settings::DeleteAll() {
  if (Values().empty()) return;
  Values().clear();
  store.hasChanged = true;
}

void Settings::Open() { store.Open(); }
bool Settings::AreLatest() {
  store.Open();
  return store.areLatest;
}
bool Settings::Save() {
  store.Save();
  return !store.hasWriteFailed;
}

}  // namespace engine
