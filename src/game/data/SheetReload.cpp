// Downloads a sheet's worksheet from the spreadsheet service, for developers who edit the data.
#include "engine/core/Core.h"
#include "engine/net/HttpRequest.h"
#include "engine/storage/Settings.h"
#include "game/data/Sheet.h"

static std::string Setting(const std::string& key) {
  std::string value = engine::Settings::GetText(key);
  if (value.empty()) throw std::logic_error("the setting \"" + key + "\" is missing");
  return value;
}

static std::string WorksheetUrl(const SheetBase& sheet) {
  const std::string name(sheet.name);
  const std::string service = Setting("sheets");
  const std::string document = Setting("sheets." + name.substr(0, name.find('.')));
  const std::string worksheet = Setting("sheets." + name);
  return service + "/feeds/cells/" + document + "/" + worksheet + "/public/basic?alt=json-in-script";
}

namespace {
// Downloads a worksheet and reloads the sheet. Destroys itself at the end.
class SheetReload : public engine::Component {
 public:
  engine::Routine Load(SheetBase& sheet, engine::Callback<> onCallLoaded) {
    try {
      auto request = engine::HttpRequest::Get(WorksheetUrl(sheet));
      request->Send();
      co_await request;
      if (!request->Error().empty()) throw std::runtime_error(request->Error());
      if (request->Status() != 200) throw std::runtime_error("the service returned status " + std::to_string(request->Status()));
      sheet.Reload(request->Body(), onCallLoaded);  // replaces the rows by the downloaded ones
    } catch (const std::exception& error) {
      engine::LogError(std::string(sheet.name) + " can't be reloaded: " + error.what());
    }
    object->Destroy();
  }
};
}  // namespace

void SheetBase::Reload(engine::Callback<> onCallLoaded) {
  auto reload = engine::SceneObject::Create("SheetReload")->Add<SheetReload>();
  reload->StartRoutine(reload->Load(*this, std::move(onCallLoaded)));
}
