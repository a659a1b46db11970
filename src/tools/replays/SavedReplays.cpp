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
  std::ranges::replace(ghost->id, '/', '-');  // it becomes a file name
  ghost->lapTime = replay->Duration();
  GhostReplay::EnqueueSaveJob(ghost->id, replay, {.storeLocally = true, .persistent = true});
  GhostReplay::ExecuteSaveJobs();
  std::erase_if(GhostsManager::ghostList, [&](const Shared<DGhost>& other) { return other->id == ghost->id; });
  GhostsManager::CreateNewGhost(ghost);
}

void SavedReplays::Load(const std::string& id, const LoadedCallback& onLoaded) {
  const auto handleLoaded = [this, onLoaded](Shared<DGhost> ghost) {
    if (ghost && !IsDestroyed()) onLoaded(ghost->Replay());
  };
  GhostReplay::LoadAsyncFromDisk(id, {this, handleLoaded}, {.persistent = true});
}

void SavedReplays::Draw(Shared<Replay> replay, const LoadedCallback& onLoaded) {
  try {
    if (!isLoaded) {
      isLoaded = true;  // if reading fails, it isn't repeated in every frame
      GhostsManager::Load();
    }
    TextField("##name", name, "a name for this drive");
    ImGui::SameLine();
    ImGui::BeginDisabled(!replay || !replay->IsValid() || name.empty());
    if (ImGui::Button("Save")) SaveAs(name, replay);
    ImGui::EndDisabled();
  } catch (const std::exception& fault) {
    engine::LogError(std::string("The saved recordings can't be read or written: ") + fault.what());
  }
  for (const Shared<DGhost>& ghost : GhostsManager::ghostList) {
    ImGui::PushID(ghost->id.c_str());
    if (ImGui::SmallButton("Play")) Load(ghost->id, onLoaded);
    ImGui::SameLine();
    ImGui::Text("%s, %.1f s", ghost->userName.c_str(), ghost->lapTime);
    ImGui::PopID();
  }
}

}  // namespace KovraEngine::Replays
