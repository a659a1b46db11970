// Reports objects that appear or disappear abruptly in the races of the sheets, and how much of the picture that changes. Since it
// renders the frames, a race takes half a minute, and this test runs only on request, see tests/README.md:
//   build/test-race --gtest_also_run_disabled_tests --gtest_filter='*EveryRacePops*'
#include "engine/render/Renderer.h"
#include "tests/race/RenderedRace.h"

using namespace engine;

namespace {
// A copy of the data of a renderer, so that its object can be drawn again after the renderer is gone.
struct DrawnObject {
  Bounds bounds;
  std::string path;
  Ref<Mesh> mesh;
  std::vector<Ref<Material>> materials;
  PropertyBlock properties;
  Vector3 position;
  Vector3 scale;
  Quaternion rotation;

  explicit DrawnObject(const Renderer& renderer)
      : bounds(renderer.WorldBounds()),
        path(renderer.object->Path()),
        mesh(renderer.GetMesh()),
        materials(renderer.materials),
        properties(renderer.GetPropertyBlock()) {
    const Transform& transform = *renderer.object->Transform();
    position = transform.Position();
    scale = transform.LossyScale();
    rotation = transform.Rotation();
    std::erase_if(materials, [](const auto& material) { return !material; });
  }
  Ref<SceneObject> CreateCopy() const {
    const Ref<MeshRenderer> copy = SceneObject::Create("copy")->Add<MeshRenderer>();
    copy->mesh = mesh;
    copy->materials = materials;
    copy->SetPropertyBlock(properties);
    copy->object->Transform()->SetPositionAndRotation(position, rotation);
    copy->object->Transform()->SetLocalScale(scale);
    return copy->object;
  }
};
using DrawnObjects = std::map<Renderer*, DrawnObject>;
}  // namespace

static DrawnObjects FindDrawnObjects(const Camera& camera) {
  constexpr float maxSize = 1000;  // m; larger objects, such as the sky, are always drawn
  FrustumPlanes unlimited;         // planes that exclude nothing: an object that leaves the picture hasn't disappeared
  unlimited.fill({0, 0, 0, 1e9f});
  std::vector<Renderer*> renderers;
  Renderer::Find(unlimited, camera.cullingMask, renderers);
  DrawnObjects objects;
  for (Renderer* renderer : renderers)
    if (renderer->GetMesh() && Magnitude(renderer->WorldBounds().extents) < maxSize) objects.try_emplace(renderer, *renderer);
  return objects;
}
static bool IsInSight(const Camera& camera, const DrawnObject& object) {
  constexpr float minSize = 5;  // pixels
  const float distance = std::max(Distance(PositionOf(camera), object.bounds.center), 1.f);
  const float size = float(pictureHeight) * Magnitude(object.bounds.extents) / distance;  // roughly
  return size > minSize && IsInside(camera.Planes(), object.bounds);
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
// Reports how much of the picture an object changes by coming or going: draws the frame with and without the object, and counts the
// pixels that differ.
class PopReporter {
 public:
  PopReporter(const SheetRace& session, Camera& camera) : session(session), camera(camera) {}

  void ReportAppearance(Renderer& renderer, const DrawnObject& object) {
    const bool wasShadowOnly = renderer.isShadowOnly;
    const auto hide = [&] { renderer.isShadowOnly = true; };  // the shadow stays, so that it doesn't count
    const auto show = [&] { renderer.isShadowOnly = wasShadowOnly; };
    Report("comes", object, hide, show);
  }
  void ReportDisappearance(const DrawnObject& object) {
    Ref<SceneObject> copy;
    const auto show = [&] { copy = object.CreateCopy(); };
    const auto hide = [&] { copy->Destroy(); };
    Report("goes", object, show, hide);
  }

 private:
  // Draws the frame three times: with the event, without it, and with it again. undoEvent: makes the object visible or invisible,
  // as before the event; redoEvent: restores it
  void Report(const char* event, const DrawnObject& object, const std::function<void()>& undoEvent,
      const std::function<void()>& redoEvent) {
    constexpr int minPixelsToPrint = 60, minPixelsToSave = 300;
    const Owned<Texture> picture = PictureOf(camera);
    undoEvent();
    const Owned<Texture> withoutEvent = PictureOf(camera);
    redoEvent();
    const int pixels = CountDifferences(*picture, *withoutEvent, /*pictureAgain=*/*PictureOf(camera));
    if (pixels < minPixelsToPrint) return;
    const std::string time = std::to_string(session.race->TimeElapsed());  // s
    std::cout << event << '\t' << session.row.id << '\t' << time << " s\t" << pixels << " pixels\t" << object.path << std::endl;
    if (pixels < minPixelsToSave) return;
    SavePicture(*picture, session.row.id + "-" + time);
    SavePicture(*withoutEvent, session.row.id + "-" + time + "-otherwise");
  }

  const SheetRace& session;
  Camera& camera;
};
}  // namespace

struct DISABLED_EveryRacePops : testing::TestWithParam<int> {};

TEST_P(DISABLED_EveryRacePops, PrintAReport) {
  DrawnObjects before;
  Vector3 lastEye(0);
  DriveAndRender(GetParam(), [&](SheetRace& session, Camera& camera) {
    constexpr float maxMovement = 8;  // if the camera moves by more m in a frame, it has cut to another shot
    DrawnObjects now = FindDrawnObjects(camera);
    const bool isCut = before.empty() || Distance(PositionOf(camera), lastEye) > maxMovement;
    lastEye = PositionOf(camera);
    if (!isCut && session.race->EngineState() == ENGINESTATE::running && !session.race->CurrentScriptedSequence()) {
      PopReporter reporter(session, camera);
      for (const auto& [renderer, object] : now)
        if (!before.contains(renderer) && IsInSight(camera, object)) reporter.ReportAppearance(*renderer, object);
      for (const auto& [renderer, object] : before)
        if (!now.contains(renderer) && object.mesh && IsInSight(camera, object)) reporter.ReportDisappearance(object);
    }
    before = std::move(now);
  });
}

INSTANTIATE_TEST_SUITE_P(OfTheSheets, DISABLED_EveryRacePops, SheetRace::Numbers());
