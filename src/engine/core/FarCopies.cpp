#include "engine/core/FarCopies.h"
#include "engine/core/Frame.h"
#include "engine/core/Task.h"

namespace engine {

void AddFarCopiesLater(Mesh& mesh) {
  static Workers workers("Far copies", 1);
  if (!Clock::isMeasured) return StartTask<void>(workers, [&] { mesh.AddFarCopies(); })->Wait();
  const std::shared_ptr<Mesh> copy = Owned<Mesh>(new Mesh);
  copy->name = mesh.name, copy->vertices = mesh.vertices, copy->triangles = mesh.triangles, copy->parts = mesh.parts;
  workers.Run([copy, to = Ref<Mesh>(&mesh), version = mesh.version] {
    copy->AddFarCopies();
    MainThread::Later([copy, to, version] { if (to && to->version == version) to->farCopy = std::move(copy->farCopy); });
  });
}

}  // namespace engine
