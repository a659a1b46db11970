#include "engine/interface/DeveloperPanel.h"
#include <SDL2/SDL_clipboard.h>
#include <epoxy/gl.h>
#include <imgui/imgui.h>
#include <imgui/imgui_internal.h>
#include <climits>
#include <optional>
#include "engine/core/Frame.h"
#include "engine/core/LiveInstances.h"
#include "engine/input/Input.h"
#include "engine/render/Display.h"
#include "engine/render/GpuObjects.h"
#include "engine/render/ShaderProgram.h"
#include "engine/window/Screen.h"

namespace engine {

// ---- input

static void PassKeys(ImGuiIO& io) {
  static constexpr std::pair<ImGuiKey, Key> keys[] = {{ImGuiKey_Tab, Key::Tab}, {ImGuiKey_LeftArrow, Key::Left},
      {ImGuiKey_RightArrow, Key::Right}, {ImGuiKey_UpArrow, Key::Up}, {ImGuiKey_DownArrow, Key::Down},
      {ImGuiKey_Delete, Key::Delete}, {ImGuiKey_Backspace, Key::Backspace}, {ImGuiKey_Enter, Key::Return},
      {ImGuiKey_Escape, Key::Escape}, {ImGuiKey_A, Key::A}, {ImGuiKey_C, Key::C}, {ImGuiKey_V, Key::V}, {ImGuiKey_X, Key::X},
      {ImGuiKey_Z, Key::Z}};
#if IMGUI_VERSION_NUM < 18700  // Debian 12's version keeps a table from its keys to ours
  for (auto [theirs, ours] : keys) {
    io.KeyMap[theirs] = int(ours);
    io.KeysDown[int(ours)] = Input::IsHeld(ours);
  }
  io.KeyCtrl = Input::IsHeld(Key::Control);
  io.KeyShift = Input::IsHeld(Key::Shift);
  io.KeyAlt = Input::IsHeld(Key::Alt);
#else
  for (auto [theirs, ours] : keys) io.AddKeyEvent(theirs, Input::IsHeld(ours));
  io.AddKeyEvent(ImGuiMod_Ctrl, Input::IsHeld(Key::Control));
  io.AddKeyEvent(ImGuiMod_Shift, Input::IsHeld(Key::Shift));
  io.AddKeyEvent(ImGuiMod_Alt, Input::IsHeld(Key::Alt));
#endif
}

static void PassInput(ImGuiIO& io) {
  io.DisplaySize = ImVec2(float(Screen::Width()), float(Screen::Height()));
  constexpr float usualSize = 640;  // pixels of a screen's shorter side; text is enlarged on larger screens
  io.FontGlobalScale = std::max(1.f, std::min(io.DisplaySize.x, io.DisplaySize.y) / usualSize);
  io.DeltaTime = std::max(Clock::realDelta, .001f);
  const Vector2 mouse = Input::MousePosition();
  io.MousePos = ImVec2(mouse.x, io.DisplaySize.y - mouse.y);
  for (int button = 0; button < 3; ++button) io.MouseDown[button] = Input::IsMouseHeld(button);
  io.MouseWheel = Input::Scroll().y;
  PassKeys(io);
  io.AddInputCharactersUTF8(std::string(Input::Typed()).c_str());
}

// ---- painting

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

namespace {
// Paints the windows of all panels over the canvases.
class PanelOverlay : public Overlay {
 public:
  PanelOverlay() {
    order = INT_MAX;
    unsigned char* font;
    int width, height;
    ImGui::GetIO().Fonts->GetTexDataAsRGBA32(&font, &width, &height);
    fontTexture = Texture::Create(width, height);
    fontTexture->filter = TextureFilter::Bilinear;
    fontTexture->pixels.resize(size_t(width) * height);
    std::memcpy(fontTexture->pixels.data(), font, fontTexture->pixels.size() * 4);
    fontTexture->Changed();
    ImGui::GetIO().Fonts->SetTexID(ImTextureID(fontTexture.get()));
  }
  bool IsShown() const override { return !LiveInstances<DeveloperPanel>().empty() && ImGui::GetDrawData(); }

  void Paint(int width, int height) override {
    const ImDrawData& drawData = *ImGui::GetDrawData();
    if (!program || !program->IsValid()) CreateGpuObjects();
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

 private:
  void CreateGpuObjects() {
    program.emplace(vertexShader, fragmentShader, /*defaults=*/nullptr);
    vertexArray = GlObject(GlObject::VertexArray);
    vertexBuffer = GlObject(GlObject::Buffer);
    indexBuffer = GlObject(GlObject::Buffer);
    glBindVertexArray(vertexArray);  // remembers the following settings
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    const auto setAttribute = [](GLuint location, int count, GLenum type, bool isNormalized, size_t offset) {
      glEnableVertexAttribArray(location);
      glVertexAttribPointer(location, count, type, isNormalized, sizeof(ImDrawVert), reinterpret_cast<void*>(offset));
    };
    setAttribute(0, 2, GL_FLOAT, false, offsetof(ImDrawVert, pos));
    setAttribute(1, 2, GL_FLOAT, false, offsetof(ImDrawVert, uv));
    setAttribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(ImDrawVert, col));
  }

  static void PaintList(const ImDrawList& list, Vector2 scale, int height) {
    glBufferData(GL_ARRAY_BUFFER, list.VtxBuffer.size_in_bytes(), list.VtxBuffer.Data, GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, list.IdxBuffer.size_in_bytes(), list.IdxBuffer.Data, GL_STREAM_DRAW);
    for (const ImDrawCmd& command : list.CmdBuffer) {
      const ImVec4& clip = command.ClipRect;
      if (clip.z <= clip.x || clip.w <= clip.y) continue;
      auto* texture = (Texture*)command.GetTexID();  // SetTexID has stored a Texture
      BindTexture(TextureUnit::Picture, texture->Upload());
      glScissor(int(clip.x * scale.x), height - int(clip.w * scale.y), int((clip.z - clip.x) * scale.x),
          int((clip.w - clip.y) * scale.y));
      glDrawElements(GL_TRIANGLES, int(command.ElemCount), sizeof(ImDrawIdx) == 2 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
          reinterpret_cast<void*>(command.IdxOffset * sizeof(ImDrawIdx)));
    }
  }

  Owned<Texture> fontTexture;
  std::optional<ShaderProgram> program;
  GlObject vertexArray;
  GlObject vertexBuffer;
  GlObject indexBuffer;
};
}  // namespace

// ---- once a frame

// Closes windows that a panel has left open because it threw an exception.
static void CloseWindows() {
#if IMGUI_VERSION_NUM < 19130  // before version 1.91.3, which has replaced this function
  ImGui::ErrorCheckEndFrameRecover(nullptr);
#else
  ImGui::GetIO().ConfigErrorRecoveryEnableAssert = false;
  ImGui::ErrorRecoveryTryToRecoverState(&ImGui::GetCurrentContext()->StackSizesInNewFrame);
#endif
}

static void (*dispatchToCanvases)();  // passes pointer input on to the canvases

static void DrawPanels() {
  PassInput(ImGui::GetIO());
  ImGui::NewFrame();
  for (DeveloperPanel* panel : std::vector(LiveInstances<DeveloperPanel>())) {
    const bool isStillEnabled =
        std::ranges::count(LiveInstances<DeveloperPanel>(), panel);  // an earlier panel may have disabled it
    if (!isStillEnabled) continue;
    try {
      panel->Draw();
    } catch (...) {
      ReportException(panel);
    }
    CloseWindows();
  }
  ImGui::Render();
}

// Input calls this instead of the canvases' function, so that panels get pointer input first. The canvases only get it if no window
// of a panel takes it.
static void DrawPanelsAndDispatch() {
  const bool hasPanels = !LiveInstances<DeveloperPanel>().empty();
  if (hasPanels) DrawPanels();
  const bool isCaptured = hasPanels && ImGui::GetIO().WantCaptureMouse;
  if (dispatchToCanvases && !isCaptured) dispatchToCanvases();
}

static void StartImGui() {
  ImGui::CreateContext();
  ImGui::GetIO().IniFilename = nullptr;
  ImGui::GetIO().SetClipboardTextFn = [](void*, const char* text) { SDL_SetClipboardText(text); };
  ImGui::GetIO().GetClipboardTextFn = [](void*) -> const char* {
    static std::string clipboardText;
    char* text = SDL_GetClipboardText();
    clipboardText = text ? text : "";
    SDL_free(text);
    return clipboardText.c_str();
  };
  ImGui::GetStyle().WindowRounding = 4;
  ImGui::GetStyle().FrameRounding = 3;
  new PanelOverlay;  // registers itself; never destroyed, like the list of panels
  dispatchToCanvases = Input::dispatchToInterface;
  Input::dispatchToInterface = &DrawPanelsAndDispatch;
}

void DeveloperPanel::AtEnable() {
  if (!ImGui::GetCurrentContext()) StartImGui();
  LiveInstances<DeveloperPanel>().push_back(this);
}
void DeveloperPanel::AtDisable() { std::erase(LiveInstances<DeveloperPanel>(), this); }

}  // namespace engine
