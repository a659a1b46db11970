#include "engine/storage/Settings.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"
#include "engine/core/Value.h"
#include "engine/storage/FileAsync.h"

namespace engine {

namespace {
struct Store : StaticBase {
  Value::Map values;
  bool loaded = false, changed = false;
  Shared<FileTask<>> writing;

  static std::string Path() { return Files::DataFolder() + "/settings.json"; }

  void Load() {
    loaded = true;
    if (!Files::Exists(Path())) return;
    try {
      const Value read = ReadJson(Files::ReadAllText(Path()));
      if (!read.IsMap()) throw std::invalid_argument("it holds no settings");
      values = read.AsMap();
    } catch (const std::exception& e) {
      const std::string aside = Path() + ".damaged";
      LogError("the stored settings can't be read and begin anew; they are kept as " + aside + ": " + e.what());
      std::rename(Path().c_str(), aside.c_str());
    }
  }
  void Write() {                                       // one at a time, so that the last state is the last written
    if (!changed || (writing && !writing->IsComplete())) return;
    Report();
    changed = false;
    writing = FileAsync::WriteAllText(Path(), WriteJson(values, true));
  }
  void Report() {
    if (writing && writing->IsFailed()) LogError("the settings can't be stored: " + writing->Exception());
    writing = nullptr;
  }
  void Save() {
    if (writing) writing->Wait(), changed |= writing->IsFailed();      // there may be room again
    Write();
    if (writing) writing->Wait(), Report();
  }
  void PutBack() override {                            // the next run reads what this one stored
    Save();
    values.clear();
    loaded = false;
  }
};
Store store;
const EveryFrame write([] { store.Write(); });

Value::Map& Values() {
  if (!store.loaded) store.Load();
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
void Settings::DeleteAll() { store.changed |= !Values().empty(), Values().clear(); }
void Settings::Save() { store.Save(); }

}  // namespace engine
