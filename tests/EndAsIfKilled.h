#pragma once
#include <filesystem>
#include <string>
#include "engine/storage/Files.h"

// Ends the game as if its process had been killed: keeps everything stored before, and undoes changes to the settings during the
// shutdown.
//   EndAsIfKilled([] { engine::Reset(); });
template <class F> void EndAsIfKilled(F end) {
  namespace fs = std::filesystem;
  std::error_code ignoredError;  // either file may be missing
  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  for (const std::string& file : {settings, settings + ".last"})  // the settings and their backup
    fs::copy_file(file, file + ".kept", fs::copy_options::overwrite_existing, ignoredError);
  end();
  for (const std::string& file : {settings, settings + ".last"}) {
    fs::remove(file, ignoredError);
    fs::rename(file + ".kept", file, ignoredError);
  }
}
