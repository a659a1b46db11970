#include "engine/interface/PanelOverlay.h"
#include <epoxy/gl.h>
#include <imgui/imgui.h>
#include <climits>
#include <cstring>
#include "engine/core/LiveInstances.h"
#include "engine/interface/DeveloperPanel.h"

namespace engine {

// These shaders are here, since those in assets/shaders/ are for materials.
static constexpr const char* vertexShader = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform vec4 size;  // x, y: width and height of the screen in pixels
out vec2 fragmentUv;
out vec4 fragmentColor;
void main() {
  fragmentUv = uv;
  fragmentColor = color;
  gl_Position = vec4(position.x / size.x * 2 - 1, 1 - position.y / size.y * 2, 0, 1);
})";
static constexpr const char* fragmentShader = R"(
uniform sampler2D picture;
in vec2 fragmentUv;
in vec4 fragmentColor;
out vec4 color;
void main() {
  color = fragmentColor * texture(picture, fragmentUv);
  color.rgb *= color.a;
})";

PanelOverlay::PanelOverlay() {
  order = INT_MAX;
  unsigned char* font = nullptr;
  int width = 0;
  int height = 0;
  ImGui::GetIO().Fonts->GetTexDataAsRGBA32(&font, &width, &height);
  fontTexture = Texture::Create(width, height);
  fontTexture->filter = TextureFilter::Bilinear;
  fontTexture->pixels.resize(size_t(width) * height);
  std::memcpy(fontTexture->pixels.data(), font, fontTexture->pixels.size() * 4);
  fontTexture->Changed();
  ImGui::GetIO().Fonts->SetTexID(ImTextureID(fontTexture.get()));
}

bool PanelOverlay::IsShown() const { return !LiveInstances<DeveloperPanel>().empty() && ImGui::GetDrawData(); }

void PanelOverlay::CreateGpuObjects() {
  program.emplace(vertexShader, fragmentShader, /*defaults=*/nullptr);
  vertexArray = GlObject(GlObject::VertexArray);
  vertexBuffer = GlObject(GlObject::Buffer);
  indexBuffer = GlObject(GlObject::Buffer);
  glBindVertexArray(vertexArray);  // remembers the following settings
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
  const auto setAttribute = [](GLuint location, int count, GLenum type, size_t offset) {
    const bool isNormalized = type == GL_UNSIGNED_BYTE;  // colours: 255 becomes 1
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, count, type, isNormalized, sizeof(ImDrawVert), reinterpret_cast<void*>(offset));
  };
  setAttribute(0, 2, GL_FLOAT, offsetof(ImDrawVert, pos));
  setAttribute(1, 2, GL_FLOAT, offsetof(ImDrawVert, uv));
  setAttribute(2, 4, GL_UNSIGNED_BYTE, offsetof(ImDrawVert, col));
}

void PanelOverlay::Paint(int width, int height) {
  if (!program || !program->IsValid()) CreateGpuObjects();
  const ImDrawData& drawData = *ImGui::GetDrawData();
  glBindVertexArray(vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
  program->Use();
  program->Set("size", Vector4(drawData.DisplaySize.x, drawData.DisplaySize.y, 0, 0));
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glEnable(GL_SCISSOR_TEST);
  glBlendEquation(GL_FUNC_ADD);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  const Vector2 scale(float(width) / drawData.DisplaySize.x, float(height) / drawData.DisplaySize.y);
  for (int i = 0; i < drawData.CmdListsCount; ++i) PaintList(*drawData.CmdLists[i], scale, height);
  glDisable(GL_SCISSOR_TEST);
  glBindVertexArray(0);
}

// scale: painted pixels per pixel of ImGui; height: of the framebuffer, in pixels
void PanelOverlay::PaintList(const ImDrawList& list, Vector2 scale, int height) {
  constexpr GLenum indexType = sizeof(ImDrawIdx) == 2 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT;
  glBufferData(GL_ARRAY_BUFFER, list.VtxBuffer.size_in_bytes(), list.VtxBuffer.Data, GL_STREAM_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, list.IdxBuffer.size_in_bytes(), list.IdxBuffer.Data, GL_STREAM_DRAW);
  for (const ImDrawCmd& command : list.CmdBuffer) {
    const auto [left, top, right, bottom] = command.ClipRect;  // y points down
    if (right <= left || bottom <= top) continue;
    glScissor(int(left * scale.x), height - int(bottom * scale.y), int((right - left) * scale.x), int((bottom - top) * scale.y));
    auto* texture = (Texture*)command.GetTexID();  // the constructor has set this ID
    BindTexture(TextureUnit::Picture, texture->Upload());
    glDrawElements(GL_TRIANGLES, int(command.ElemCount), indexType, reinterpret_cast<void*>(command.IdxOffset * sizeof(ImDrawIdx)));
  }
}

}  // namespace engine
