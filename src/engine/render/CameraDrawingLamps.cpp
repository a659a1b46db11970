// How CameraDrawing adds the light of lamps to solid objects in a pass of its own. Each group of nearby lamps only draws the pixels
// that it can reach: with software rendering, that is faster than a loop over all lamps for each pixel.
#include <epoxy/gl.h>
#include <glm/gtc/matrix_transform.hpp>
#include "engine/render/CameraDrawing.h"
#include "engine/render/Shapes.h"

namespace engine {

// Returns true if the lamps light about the same area. The w of a lamp is its range.
static bool AreClose(const Vector4& lamp, const Vector4& other) {
  return Distance(Vector3(other), Vector3(lamp)) <= std::min(lamp.w, other.w) / 2;
}

// Sorts the lamps in `values` by group, and removes those that light nothing in view.
void CameraDrawing::GroupLamps(const Camera& camera) {
  struct Lamp {
    Vector4 position;
    Vector4 color;
    Vector4 direction;
  };
  std::vector<Lamp> remaining;
  for (int i = 0; i < int(values.lightCount); ++i) {
    const Vector4 position = values.lightPositions[i];
    const bool isInView = IsInside(camera.Planes(), {Vector3(position), Vector3(position.w)});
    if (isInView) remaining.push_back({position, values.lightColors[i], values.lightDirections[i]});
  }

  int writtenCount = 0;  // number of lamps that were written back to `values`
  while (!remaining.empty()) {
    const Vector4 first = remaining.front().position;
    const auto groupEnd =
        std::stable_partition(remaining.begin(), remaining.end(), [&](const Lamp& lamp) { return AreClose(first, lamp.position); });
    LampGroup group{.first = writtenCount, .end = writtenCount, .bounds = {Vector3(first), Vector3(first.w)}};
    for (auto lamp = remaining.begin(); lamp != groupEnd; ++lamp) {
      const Vector3 range(lamp->position.w);
      group.bounds.Encapsulate(Vector3(lamp->position) - range);
      group.bounds.Encapsulate(Vector3(lamp->position) + range);
      values.lightPositions[writtenCount] = lamp->position;
      values.lightColors[writtenCount] = lamp->color;
      values.lightDirections[writtenCount] = lamp->direction;
      ++writtenCount;
    }
    group.end = writtenCount;
    lampGroups.push_back(group);
    remaining.erase(remaining.begin(), groupEnd);
  }
  values.lightCount = float(writtenCount);
}

// Draws the inner faces of a box around each group of lamps, since the outer faces would be invisible to a camera inside the box.
void CameraDrawing::DrawLamps() {
  static const Ref<Shader> lamps = Shader::Find("Lamps");
  program = &lamps->ProgramFor(values.wet > 0 ? std::vector<std::string>{"WET"} : std::vector<std::string>());
  program->Use();
  BindTexture(TextureUnit::Paints, targets->Albedo());
  BeginBlending(Shader::Blend::Add, /*isMesh=*/true, /*isVolume=*/true);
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
