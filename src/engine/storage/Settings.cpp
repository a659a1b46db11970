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

// The file's last entry is a checksum. Otherwise a damaged character, for example in the player's account, would go unnoticed.
constexpr const char* checksumKey = "";
std::string Checksum(const Value::Map& values) { return ToHex(Md5(WriteJson(values))); }

struct Store : StaticBase {  // not a Static, which would be cleared without writing its values
  Value::Map values;
  std::optional<DurableFile> file;  // empty until the settings are read
  bool hasChanged = false;
  bool areLatest = true;        // false: the file was damaged, and its previous version was read
  bool hasWriteFailed = false;  // the last attempt to write the file has failed
  Shared<Task<>> writeTask;

  void Open() {
    if (file) return;
    file.emplace(Files::DataFolder() + "/settings.json");
    const auto version = file->Read([this](const std::string& text) {
      const Value json = ReadJson(text);
      if (!json.IsMap()) throw std::invalid_argument("it holds no settings");
      Value::Map entries = json.AsMap();
      const auto checksum = entries.find(checksumKey);  // missing in files of earlier versions, or written by hand
      const std::string expected = checksum == entries.end() ? "" : checksum->second.AsText();
      entries.erase(checksumKey);
      if (!expected.empty() && expected != Checksum(entries)) throw std::invalid_argument("its checksum is wrong");
      values = std::move(entries);
    });
    areLatest = version != DurableFile::Version::Previous;
  }

  // Each frame calls StartWriting, which writes in the background. There is one write at a time, so that the latest values are
  // written last. Save waits until everything is written.
  void StartWriting() {
    const bool isWriting = writeTask && !writeTask->IsComplete();
    if (isWriting) return;
    FinishWriting();  // doesn't wait, and logs an error of the last write
    if (!hasChanged) return;
    hasChanged = false;
    writeTask = FileAsync::Run([target = *file, entries = values]() mutable {
      entries[checksumKey] = Checksum(entries);
      target.Write(WriteJson(entries, /*indented=*/true));
    });
  }
  void FinishWriting() {
    if (!writeTask) return;
    writeTask->Wait();
    hasWriteFailed = writeTask->IsFailed();
    if (hasWriteFailed) LogError("the settings can't be stored: " + writeTask->Exception());
    writeTask = nullptr;
  }
  void Save() {
    FinishWriting();
    if (hasWriteFailed) hasChanged = true;  // tries again, since the disk may have space now
    StartWriting();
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
const EveryFrame write([] { store.StartWriting(); });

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
void Settings::Delete(std::string_view key) { store.hasChanged |= Values().erase(key); }
void Settings::DeleteAll() {
  store.hasChanged |= !Values().empty();
  Values().clear();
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
