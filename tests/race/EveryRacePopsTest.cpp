// Reports objects that appear or disappear abruptly in the races of the sheets, and how much of the picture that changes. Since it
// renders the frames, a race takes half a minute, and this test runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRacePops*'
#include "engine/render/Renderer.h"
#include "tests/race/RenderedRace.h"

using namespace engine;

namespace {
// A copy of the data of a renderer, so that its object can be drawn again after the renderer is gone.
struct DrawnObject {
  std::string path;
  Bounds bounds;
  Ref<Mesh> mesh;
  std::vector<Ref<Material>> materials;
  PropertyBlock properties;
  Vector3 position;
  Quaternion rotation;
  Vector3 scale;

  explicit DrawnObject(const Renderer& renderer)
      : path(renderer.object->Path()),
        bounds(renderer.WorldBounds()),
        mesh(renderer.GetMesh()),
        materials(renderer.materials),
        properties(renderer.GetPropertyBlock()),
        position(renderer.object->Transform()->Position()),
        rotation(renderer.object->Transform()->Rotation()),
        scale(renderer.object->Transform()->LossyScale()) {}

  // The copy casts no shadow, since reports only count the object itself.
  Ref<SceneObject> CreateCopy() const {
    const Ref<MeshRenderer> copy = SceneObject::Create("copy")->Add<MeshRenderer>();
    copy->mesh = mesh;
    copy->materials = materials;
    copy->castsShadow = false;
    copy->SetPropertyBlock(properties);
    copy->object->Transform()->SetPositionAndRotation(position, rotation);
    copy->object->Transform()->SetLocalScale(scale);
    return copy->object;
  }
};
using DrawnObjects = std::map<Renderer*, DrawnObject>;
}  // namespace

// Returns all objects around the camera, even those outside of its picture: an object that leaves the picture hasn't disappeared.
static DrawnObjects FindDrawnObjects(const Camera& camera) {
  constexpr float maxSize = 1000;  // m; larger objects, such as the sky, are always drawn
  FrustumPlanes everywhere;
  everywhere.fill({0, 0, 0, 1e9f});  // planes without a direction, which exclude nothing
  std::vector<Renderer*> renderers;
  Renderer::Find(everywhere, camera.cullingMask, renderers);
  DrawnObjects objects;
  for (Renderer* renderer : renderers)
    if (renderer->GetMesh() && Magnitude(renderer->WorldBounds().extents) < maxSize) objects.try_emplace(renderer, *renderer);
  return objects;
}

// Returns whether the object is within the picture, and large enough to be noticed.
static bool IsNoticeable(const Camera& camera, const DrawnObject& object) {
  constexpr float minHeight = 5;  // pixels
  const float distance = std::max(Distance(PositionOf(camera), object.bounds.center), 1.f);
  const float height =
      float(pictureHeight) * Magnitude(object.bounds.extents) / distance;  // exact for a field of view of 90 degrees
  return height > minHeight && Intersects(camera.Planes(), object.bounds);
}

// Returns the largest difference of a colour channel.
static int LargestDifference(uint32_t a, uint32_t b) {
  int largest = 0;
  for (int shift : {0, 8, 16}) largest = std::max(largest, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
  return largest;
}

// Returns the number of pixels in which two pictures differ. pictureAgain: the first picture, drawn a second time. Pixels that
// differ between these two don't count: they change because the camera adapts to the light.
static int CountDifferences(const Texture& picture, const Texture& otherPicture, const Texture& pictureAgain) {
  constexpr int minDifference = 20, maxNoise = 6;  // of 255
  int count = 0;
  for (size_t i = 0; i < picture.pixels.size(); ++i) {
    const bool isSteady = LargestDifference(picture.pixels[i], pictureAgain.pixels[i]) < maxNoise;
    if (isSteady && LargestDifference(picture.pixels[i], otherPicture.pixels[i]) > minDifference) ++count;
  }
  return count;
}

namespace {
// Reports how much of the picture an object changes by appearing or disappearing: draws the frame with and without the object, and
// counts the pixels that differ.
class PopReporter {
 public:
  PopReporter(const SheetRace& session, Camera& camera) : session(session), camera(camera) {}

  void ReportAppearance(Renderer& renderer, const DrawnObject& object) {
    const bool wasShadowOnly = renderer.isShadowOnly;
    const auto hide = [&] { renderer.isShadowOnly = true; };
    const auto show = [&] { renderer.isShadowOnly = wasShadowOnly; };
    Report("appears", object, /*undo=*/hide, /*redo=*/show);
  }
  void ReportDisappearance(const DrawnObject& object) {
    Ref<SceneObject> copy;
    const auto show = [&] { copy = object.CreateCopy(); };
    const auto hide = [&] { copy->Destroy(); };
    Report("disappears", object, /*undo=*/show, /*redo=*/hide);
  }

 private:
  // undo: changes the scene to what it would be without the event; redo: restores it
  void Report(
      const char* event, const DrawnObject& object, const std::function<void()>& undo, const std::function<void()>& redo) const {
    constexpr int minPixelsToPrint = 60, minPixelsToSave = 300;
    const Owned<Texture> picture = PictureOf(camera);
    undo();
    const Owned<Texture> pictureWithoutEvent = PictureOf(camera);
    redo();
    const Owned<Texture> pictureAgain = PictureOf(camera);

    const int pixels = CountDifferences(*picture, *pictureWithoutEvent, *pictureAgain);
    if (pixels < minPixelsToPrint) return;
    const std::string time = std::to_string(session.race->TimeElapsed());  // s
    std::cout << event << '\t' << session.row.id << '\t' << time << " s\t" << pixels << " pixels\t" << object.path << std::endl;
    if (pixels < minPixelsToSave) return;
    SavePicture(*picture, session.row.id + "-" + time);
    SavePicture(*pictureWithoutEvent, session.row.id + "-" + time + "-without");
  }

  const SheetRace& session;
  Camera& camera;
};
}  // namespace

struct DISABLED_EveryRacePops : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRacePops, PrintAReport) {
  DrawnObjects objects;
  std::optional<Vector3> eye;  // position of the camera
  DriveAndRender(GetParam(), [&](SheetRace& session, Camera& camera) {
    const DrawnObjects lastObjects = std::exchange(objects, FindDrawnObjects(camera));
    const std::optional<Vector3> lastEye = std::exchange(eye, PositionOf(camera));

    constexpr float maxMovement = 8;  // m per frame; a camera that moves further has cut to another shot
    const bool isSameShot = lastEye && Distance(*lastEye, *eye) <= maxMovement;
    const bool isDriving = session.race->EngineState() == ENGINESTATE::running && !session.race->CurrentScriptedSequence();
    if (!isSameShot || !isDriving) return;

    PopReporter reporter(session, camera);
    for (const auto& [renderer, object] : objects)
      if (!lastObjects.contains(renderer) && IsNoticeable(camera, object)) reporter.ReportAppearance(*renderer, object);
    for (const auto& [renderer, object] : lastObjects) {
      const bool canBeDrawn = bool(object.mesh);  // the mesh may be destroyed as well
      if (!objects.contains(renderer) && canBeDrawn && IsNoticeable(camera, object)) reporter.ReportDisappearance(object);
    }
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRacePops, SheetRace::Numbers());
