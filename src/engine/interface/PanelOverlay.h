#pragma once
#include <optional>
#include "engine/render/GpuObjects.h"
#include "engine/render/Overlay.h"
#include "engine/render/ShaderProgram.h"

struct ImDrawList;

namespace engine {

// Paints the windows of all developer panels over the canvases. Dear ImGui has to be started before.
class PanelOverlay : public Overlay {
 public:
  PanelOverlay();
  bool IsShown() const override;
  void Paint(int width, int height) override;

 private:
  void CreateGpuObjects();
  static void PaintList(const ImDrawList& list, Vector2 scale, int height);

  Owned<Texture> fontTexture;
  std::optional<ShaderProgram> program;
  GlObject vertexArray;
  GlObject vertexBuffer;
  GlObject indexBuffer;
};

}  // namespace engine
