#include "engine/storage/Settings.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Value.h"
#include "engine/net/Ciphers.h"
#include "engine/storage/FileAsync.h"
#include "engine/storage/KeptFile.h"

namespace engine {

namespace {

// The file's last entry is a checksum, since a single damaged character, in the player's account for example, would go unnoticed.
constexpr const char* checksumKey = "";
std::string Checksum(const Value::Map& values) { return ToHex(Md5(WriteJson(values))); }

struct Store : StaticBase {
  Value::Map values;
  std::optional<KeptFile> file;  // empty until the settings are read
  bool changed = false, areLatest = true;
  bool hasFailed = false;  // the last attempt to write failed
  Shared<Task<>> writing;

  void Open() {
    if (file) return;
    file.emplace(Files::DataFolder() + "/settings.json");
    const auto found = file->Read([this](const std::string& text) {
      const Value read = ReadJson(text);
      if (!read.IsMap()) throw std::invalid_argument("it holds no settings");
      Value::Map all = read.AsMap();
      const auto sum = all.find(checksumKey);  // missing in files of earlier versions, or written by hand
      const std::string expected = sum == all.end() ? "" : sum->second.AsText();
      all.erase(checksumKey);
      if (!expected.empty() && expected != Checksum(all)) throw std::invalid_argument("its values don't match their sum");
      values = std::move(all);
    });
    areLatest = found != KeptFile::Found::Earlier;
  }
  void Write() {  // one write at a time, so that the latest values are written last
    if (!changed || (writing && !writing->IsComplete())) return;
    FinishWriting();
    changed = false;
    writing = FileAsync::Run([to = *file, all = values]() mutable {
      all[checksumKey] = Checksum(all);
      to.Write(WriteJson(all, true));
    });
  }
  void FinishWriting() {
    if (!writing) return;
    writing->Wait();
    hasFailed = writing->IsFailed();
    if (hasFailed) LogError("the settings can't be stored: " + writing->Exception());
    writing = nullptr;
  }
  void Save() {
    FinishWriting();
    changed |= hasFailed;  // tries again: the disk may have space by now
    Write();
    FinishWriting();
  }
  void ResetValue() override {  // the next run reads what this one stored
    Save();
    hasFailed = false;
    values.clear();
    file.reset();
  }
};
Store store;
const EveryFrame write([] { store.Write(); });

Value::Map& Values() {
  store.Open();
  return store.values;
}
void Set(std::string_view key, Value value) {
  Value& now = Values()[key];
  if (now == value) return;
  now = std::move(value);
  store.changed = true;
}
}  // namespace

bool Settings::Has(std::string_view key) { return Values().contains(key); }
int Settings::Count() { return int(Values().size()); }
std::string Settings::GetText(std::string_view key, std::string_view otherwise) {
  auto found = Values().find(key);
  return found != Values().end() && found->second.IsText() ? found->second.AsText() : std::string(otherwise);
}
int Settings::GetInt(std::string_view key, int otherwise) {
  auto found = Values().find(key);
  return found != Values().end() && found->second.IsNumber() ? found->second.AsInt() : otherwise;
}
void Settings::SetText(std::string_view key, std::string_view value) { Set(key, value); }
void Settings::SetInt(std::string_view key, int value) { Set(key, value); }
void Settings::Delete(std::string_view key) { store.changed |= Values().erase(key); }
void Settings::DeleteAll() {
  store.changed |= !Values().empty();
  Values().clear();
}
void Settings::Open() { store.Open(); }
bool Settings::AreLatest() {
  store.Open();
  return store.areLatest;
}
bool Settings::Save() {
  store.Save();
  return !store.hasFailed;
}

}  // namespace engine
