/*
 * Stores a drive under a name among the game's ghosts and plays stored ones again. Draw offers
 * both, with a row for each entry of GhostsManager::ghostList. KeepAs changes that list before
 * Draw loops over it, so a new entry shows in the same frame. Fetch answers later, through the
 * callback.
 */
#include "tools/replays/KeptGhosts.h"
#include "engine/core/Log.h"
#include "game/race/replays/GhostsManager.h"
#include "tools/Fields.h"

using engine::Shared;

namespace KovraEngine::Replays {

void KeptGhosts::KeepAs(const std::string& as, Shared<Replay> drive) {
  Shared<DGhost> ghost = engine::MakeShared<DGhost>();
  ghost->userName = as;
  ghost->id = as;
  // Names that differ only in this character share an id: "a/b" and "a-b" both become "a-b", so
  // the later one takes the earlier one's place in the list.
  std::ranges::replace(ghost->id, '/', '-');  // it becomes a file name
  ghost->lapTime = drive->Duration();
  GhostReplay::EnqueueSaveJob(ghost->id, drive, true, true, {});
  GhostReplay::ExecuteSaveJobs();
  std::erase_if(GhostsManager::ghostList, [&](const Shared<DGhost>& other) { return other->id == ghost->id; });
  GhostsManager::CreateNewGhost(ghost);
}

void KeptGhosts::Fetch(const std::string& id, const Chosen& chosen) {
  const auto choose = [this, chosen](Shared<DGhost> ghost) {
    if (ghost && !IsDestroyed()) chosen(ghost->Replay());
  };
  GhostReplay::LoadAsyncFromDisk(id, true, {this, choose});
}

void KeptGhosts::Draw(Shared<Replay> drive, const Chosen& chosen) {
  try {
    // The flag is set before Load runs, so a Load that throws is not repeated in every frame.
    if (!std::exchange(isLoaded, true)) GhostsManager::Load();
    TextField("##name", name, "a name for this drive");
    ImGui::SameLine();
    ImGui::BeginDisabled(!drive || !drive->IsValid() || name.empty());
    if (ImGui::Button("Keep")) KeepAs(name, drive);
    ImGui::EndDisabled();
  } catch (const std::exception& fault) {
    engine::LogError(std::string("The archive of ghosts: ") + fault.what());
  }
  for (const Shared<DGhost>& ghost : GhostsManager::ghostList) {
    ImGui::PushID(ghost->id.c_str());
    if (ImGui::SmallButton("Play")) Fetch(ghost->id, chosen);
    ImGui::SameLine();
    ImGui::Text("%s, %.1f s", ghost->userName.c_str(), ghost->lapTime);
    ImGui::PopID();
  }
}

}  // namespace KovraEngine::Replays
