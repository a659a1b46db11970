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

// A damaged letter in a value would go unnoticed, and with it perhaps the player's account: the file's last entry tells.
constexpr const char* sumKey = "";
std::string SumOf(const Value::Map& values) { return ToHex(Md5(WriteJson(values))); }

struct Store : StaticBase {
  Value::Map values;
  std::optional<KeptFile> file;  // none: not read yet
  bool changed = false, areLatest = true;
  bool isUnwritten = false;  // the last try to write them failed
  Shared<Task<>> writing;

  void Open() {
    if (file) return;
    file.emplace(Files::DataFolder() + "/settings.json");
    const auto found = file->Read([this](const std::string& text) {
      const Value read = ReadJson(text);
      if (!read.IsMap()) throw std::invalid_argument("it holds no settings");
      Value::Map all = read.AsMap();
      const auto sum = all.find(sumKey);  // none: of an earlier version, or written by hand
      const std::string wanted = sum == all.end() ? "" : sum->second.AsText();
      all.erase(sumKey);
      if (!wanted.empty() && wanted != SumOf(all)) throw std::invalid_argument("its values don't match their sum");
      values = std::move(all);
    });
    areLatest = found != KeptFile::Found::Earlier;
  }
  void Write() {  // one at a time, so that the last state is the last written
    if (!changed || (writing && !writing->IsComplete())) return;
    Report();
    changed = false;
    writing = FileAsync::Run([to = *file, all = values]() mutable {
      all[sumKey] = SumOf(all);
      to.Write(WriteJson(all, true));
    });
  }
  void Report() {
    if (!writing) return;
    writing->Wait();
    isUnwritten = writing->IsFailed();
    if (isUnwritten) LogError("the settings can't be stored: " + writing->Exception());
    writing = nullptr;
  }
  void Save() {
    Report();
    changed |= isUnwritten;  // there may be room again
    Write();
    Report();
  }
  void PutBack() override {  // the next run reads what this one stored
    Save();
    isUnwritten = false;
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
  return !store.isUnwritten;
}

}  // namespace engine
