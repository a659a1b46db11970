#include "core/QuonLog.h"
#include "engine/storage/FileAsync.h"
#include "profile/ProfileRoutines.h"
#include "profile/UserCarData.h"
#include "vehicle/assembly/VehicleThumbnails.h"

using engine::Files, KovraEngine::Vehicles::VehicleThumbnails;
using Texture = engine::Ref<engine::Texture>;

engine::Static<std::vector<std::string>> UserCarData::CurrentPathsWritingOut;

std::string UserCarData::CachedCurrentThumbPath() { return Files::DataFolder() + "/CarsThumbs/Currents/"; }

void UserCarData::SaveCurrentThumb(Texture thumb) {
  if (!thumb) return QuonLog::LogError("UserCarData::SaveCurrentThumb passed Texture2D thumb is null");
  if (std::ranges::count(CurrentPathsWritingOut, CachedCurrentThumbFullPath())) return;
  WriteCurrentThumb(thumb);
}

void UserCarData::WriteCurrentThumb(Texture thumb) const {
  try {
    Files::WriteAllBytes(CachedCurrentThumbFullPath(), VehicleThumbnails::Encode(*thumb));
    VehicleThumbnails::DeleteIfBroken(CachedCurrentThumbFullPath());
  } catch (const std::runtime_error& e) {
    QuonLog::LogError(std::string("UserCarData::SaveCurrentThumb CACHE: Saving car current cache failed: ") + e.what());
  }
}

engine::Ref<engine::RunningRoutine> UserCarData::SaveCurrentThumbAsync(Texture thumb) {
  return ProfileRoutines::Start(WaitForSaveCurrentThumbAsync(thumb));
}

engine::Routine UserCarData::WaitForSaveCurrentThumbAsync(Texture thumb) {
  const auto self = shared_from_this();  // the car may be sold meanwhile
  const std::string path = CachedCurrentThumbFullPath();
  if (!thumb) {
    QuonLog::LogError("UserCarData::WaitForSaveCurrentThumbAsync passed Texture2D thumb is null");
    co_return;
  }
  if (std::ranges::count(CurrentPathsWritingOut, path)) co_return;
  struct Writing {  // however the routine ends
    const std::string path;
    explicit Writing(const std::string& path) : path(path) { CurrentPathsWritingOut.push_back(path); }
    ~Writing() { std::erase(CurrentPathsWritingOut, path); }
  } writing(path);
  const auto task = engine::FileAsync::WriteAllBytes(path, VehicleThumbnails::Encode(*thumb));
  co_await task;
  co_await engine::Seconds(.117f);
  if (task->IsFailed()) {
    QuonLog::LogError("[UserCarData] Failed to write car thumbnail: " + CachedCurrentThumbPath());
    if (task->Exception().find("Disk full") != std::string::npos)
      QuonLog::LogError("User Device has no space to write out files. Prompt them to clean up some space");
    QuonLog::LogError(task->Exception());
    if (thumb) WriteCurrentThumb(thumb);
  } else {
    VehicleThumbnails::DeleteIfBroken(path);
  }
}
