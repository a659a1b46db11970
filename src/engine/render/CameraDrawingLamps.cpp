// How CameraDrawing adds the light of lamps to solid objects in a pass of its own. Each group of nearby lamps only draws the pixels
// that it can reach: with software rendering, that is faster than a loop over all lamps for each pixel.
#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include <span>
#include "engine/render/CameraDrawing.h"
#include "engine/render/Shapes.h"

namespace engine {

namespace {
struct Lamp {
  Vector4 position;  // w: range, m
  Vector4 color;
  Vector4 direction;
  Vector3 Position() const { return Vector3(position); }
  float Range() const { return position.w; }
};
}  // namespace

static std::vector<Lamp> LampsInView(const FrameValues& values, const Camera& camera) {
  const FrustumPlanes view = camera.Planes();
  std::vector<Lamp> lamps;
  for (int i = 0; i < int(values.lightCount); ++i) {
    const Lamp lamp{values.lightPositions[i], values.lightColors[i], values.lightDirections[i]};
    if (Intersects(view, {lamp.Position(), Vector3(lamp.Range())})) lamps.push_back(lamp);
  }
  return lamps;
}

// Returns true if the lamps light about the same area.
static bool AreClose(const Lamp& a, const Lamp& b) {
  return Distance(a.Position(), b.Position()) <= std::min(a.Range(), b.Range()) / 2;
}

// Returns a box that contains the range of each lamp.
static Bounds LitArea(std::span<const Lamp> lamps) {
  Bounds area{lamps.front().Position(), Vector3(lamps.front().Range())};
  for (const Lamp& lamp : lamps) {
    area.Encapsulate(lamp.Position() - Vector3(lamp.Range()));
    area.Encapsulate(lamp.Position() + Vector3(lamp.Range()));
  }
  return area;
}

// Sorts the lamps in `values` by group, and removes those that light nothing in view.
void CameraDrawing::GroupLamps(const Camera& camera) {
  std::vector<Lamp> remaining = LampsInView(values, camera);
  int count = 0;  // number of lamps that were written back to `values`
  while (!remaining.empty()) {
    const Lamp first = remaining.front();
    const auto groupEnd =
        std::stable_partition(remaining.begin(), remaining.end(), [&](const Lamp& lamp) { return AreClose(first, lamp); });
    const std::span<const Lamp> group(remaining.begin(), groupEnd);
    lampGroups.push_back({.first = count, .end = count + int(group.size()), .bounds = LitArea(group)});
    for (const Lamp& lamp : group) {
      values.lightPositions[count] = lamp.position;
      values.lightColors[count] = lamp.color;
      values.lightDirections[count] = lamp.direction;
      ++count;
    }
    remaining.erase(remaining.begin(), groupEnd);
  }
  values.lightCount = float(count);
}

// Draws the inner faces of a box around each group of lamps, since the outer faces would be invisible to a camera inside the box.
void CameraDrawing::DrawLamps() {
  static const Ref<Shader> lamps = Shader::Find("Lamps");
  const bool isWet = values.wet > 0;
  MakeCurrent(lamps->ProgramFor(isWet ? std::vector<std::string>{"WET"} : std::vector<std::string>()));
  BindTexture(TextureUnit::Albedo, targets->Albedo());
  BeginBlending(Shader::Blend::Add, BlendedKind::Volume);
  glFrontFace(GL_CW);
  const GpuMesh& cube = Upload(*CubeMesh());
  glBindVertexArray(cube.vertexArray);
  for (const LampGroup& group : lampGroups) {
    program->Set("model", glm::scale(glm::translate(Matrix4(1), group.bounds.center), group.bounds.extents * 2.f));
    program->Set("first", float(group.first));
    program->Set("last", float(group.end));
    glDrawElements(GL_TRIANGLES, cube.indexCount, GL_UNSIGNED_INT, nullptr);
    CountDraw(cube.indexCount / 3);
  }
}

}  // namespace engine
