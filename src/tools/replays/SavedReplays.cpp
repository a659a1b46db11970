#include "tools/replays/SavedReplays.h"
#include "engine/core/Log.h"
#include "game/race/replays/GhostsManager.h"
#include "tools/Fields.h"

using engine::Shared;

namespace KovraEngine::Replays {

void SavedReplays::SaveAs(const std::string& newName, Shared<Replay> replay) {
  Shared<DGhost> ghost = engine::MakeShared<DGhost>();
  ghost->userName = newName;
  ghost->id = newName;
  std::ranges::replace(ghost->id, '/', '-');  // the id becomes a file name
  ghost->lapTime = replay->Duration();
  GhostReplay::EnqueueSaveJob(ghost->id, replay, {.storeLocally = true, .persistent = true});
  GhostReplay::ExecuteSaveJobs();
  // Removes an earlier recording of the same name from the list, since CreateNewGhost only adds to it.
  std::erase_if(GhostsManager::ghostList, [&](const Shared<DGhost>& other) { return other->id == ghost->id; });
  GhostsManager::CreateNewGhost(ghost);
}

void SavedReplays::Load(const std::string& id, const LoadedCallback& onLoaded) {
  const auto handleLoaded = [this, onLoaded](Shared<DGhost> ghost) {
    if (ghost && !IsDestroyed()) onLoaded(ghost->Replay());  // the window may have been closed meanwhile
  };
  GhostReplay::LoadAsyncFromDisk(id, {this, handleLoaded}, {.persistent = true});
}

template <class F> static void LogExceptions(const char* failure, F action) {
  try {
    action();
  } catch (const std::exception& fault) {
    engine::LogError(std::string(failure) + fault.what());
  }
}

void SavedReplays::Draw(Shared<Replay> replay, const LoadedCallback& onLoaded) {
  if (!isLoaded) {
    isLoaded = true;  // if reading fails, it isn't repeated in every frame
    LogExceptions("The saved recordings can't be read: ", [] { GhostsManager::Load(); });
  }
  TextField("##name", name, "a name for this drive");  // ImGui doesn't display labels that begin with ##
  ImGui::SameLine();
  ImGui::BeginDisabled(!replay || !replay->IsValid() || name.empty());
  const bool isSaved = ImGui::Button("Save");
  ImGui::EndDisabled();
  if (isSaved) LogExceptions("The recording can't be saved: ", [&] { SaveAs(name, replay); });
  for (const Shared<DGhost>& ghost : GhostsManager::ghostList) {
    ImGui::PushID(ghost->id.c_str());
    if (ImGui::SmallButton("Play")) Load(ghost->id, onLoaded);
    ImGui::SameLine();
    ImGui::Text("%s, %.1f s", ghost->userName.c_str(), ghost->lapTime);
    ImGui::PopID();
  }
}

}  // namespace KovraEngine::Replays
