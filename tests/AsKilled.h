#pragma once
#include <filesystem>
#include "engine/storage/Files.h"

// Ends the game as if it was killed: what it has stored by then stays, and what its orderly end stores doesn't count.
//   AsKilled([] { engine::Reset(); });
template <class F> void AsKilled(F end) {
  namespace fs = std::filesystem;
  std::error_code none;  // one of them may be on its way to the disk
  const std::string settings = engine::Files::DataFolder() + "/settings.json";
  for (const std::string& file : {settings, settings + ".last"})
    fs::copy_file(file, file + ".kept", fs::copy_options::overwrite_existing, none);
  end();
  for (const std::string& file : {settings, settings + ".last"}) {
    fs::remove(file, none);
    fs::rename(file + ".kept", file, none);
  }
}
