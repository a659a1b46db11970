/*
 * Goes through the renderers of the loaded scenes in each frame, and lists how many are visible
 * under each object name, together with the totals.
 */
#include "engine/interface/DeveloperPanel.h"
#include "engine/render/Renderer.h"
#include "tools/readouts/Readout.h"

using namespace engine;

namespace {

// Counts the visible renderers by name.
class VisibleRenderers : public DeveloperPanel {
 public:
  void Draw() override {
    if (BeginOverlay("renderers", ImVec2(1, 0), /*extraFlags=*/0)) {
      std::map<std::string, int> visible;
      int count = 0;
      const std::vector<Ref<Renderer>> all = SceneObject::AllInScenes<Renderer>();
      for (const Ref<Renderer>& renderer : all)
        if (renderer->IsVisible()) {
          // Objects of the same name share a row: three visible ones named "Tree" are shown as 3.
          ++visible[renderer->object->name];
          ++count;
        }
      ImGui::Text("Total Renderers = %zu.  Visible Renderers = %d", all.size(), count);
      ListCounts(visible);
    }
    // ImGui requires End even if Begin has returned false.
    ImGui::End();
  }
};
const Readout renderers("renderers", &AddReadout<VisibleRenderers>);

}  // namespace
