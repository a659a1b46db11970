#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include "engine/storage/Files.h"

// Ends the game as if its process had been killed. `end` has to shut the game down; the settings that this stores are discarded.
//   EndAsIfKilled([] { engine::Reset(); });
inline void EndAsIfKilled(const std::function<void()>& end) {
  namespace fs = std::filesystem;
  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  const std::string backup = settings + ".last";
  std::error_code ignoredError;  // either file may be missing

  for (const std::string& file : {settings, backup})
    fs::copy_file(file, file + ".kept", fs::copy_options::overwrite_existing, ignoredError);
  end();
  for (const std::string& file : {settings, backup}) {
    fs::remove(file, ignoredError);
    fs::rename(file + ".kept", file, ignoredError);
  }
}
