// Loading of the economy values (numbers in the data sheets) that the server has changed.
#include "engine/core/Log.h"
#include "engine/net/Ciphers.h"
#include "engine/net/HttpRequest.h"
#include "engine/storage/Files.h"
#include "game/data/DataJSON.h"
#include "game/profile/ProfileRoutines.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerSettings.h"

static engine::Static<std::string> appliedHash;  // hash of the economy data in use

std::string ServerSettings::SheetsDataCacheLocation() { return engine::Files::DataFolder() + "/cached.dat"; }

static std::string HashOf(std::string_view text) { return engine::ToHex(engine::Md5(text)); }

void ServerSettings::StartLoadingSheetsData(
    const std::string& hash, const std::string& url, Row<DServerCall> item, const delegateLoaded& callback) {
  EconomyHash = hash;
  EconomyUrl = url;
  ProfileRoutines::Start(LoadEconomy(engine::To(this, [item, callback] { callback(item, ErrorCode::SUCCESS); })));
}

static std::string CachedText() {
  const std::string file = ServerSettings::SheetsDataCacheLocation();
  return engine::Files::Exists(file) ? engine::Files::ReadAllText(file) : "";
}

// After any error, the session starts with the values that the game already has.
engine::Routine ServerSettings::LoadEconomy(engine::Callback<> onLoaded) {
  const std::string hash = EconomyHash;  // a copy, since the next session may change it during the download
  if (appliedHash == hash) {
    onLoaded();
    co_return;
  }
  try {
    std::string text = CachedText();
    const bool isCached = HashOf(text) == hash;
    if (!isCached) {
      const auto request = engine::HttpRequest::Get(ServerCallURL() + EconomyUrl);
      request->Send();
      while (!request->IsDone()) co_await engine::NextFrame();
      text = request->Body();
      if (HashOf(text) != hash) throw std::runtime_error("the download failed or is damaged. " + request->Error());
    }
    DataJSON::Load(text);
    appliedHash = hash;
    if (!isCached) engine::Files::WriteAllText(SheetsDataCacheLocation(), text);
  } catch (const std::exception& e) {
    engine::LogError(std::string("The server's economy data can't be loaded or saved: ") + e.what());
  }
  onLoaded();
}
