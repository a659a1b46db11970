#include "engine/render/GpuObjects.h"
#include <epoxy/gl.h>
#include <cstddef>
#include "engine/core/Mesh.h"
#include "engine/render/Texture.h"

namespace engine {

void SetCapability(unsigned capability, bool on) {
  if (on) glEnable(capability);
  else glDisable(capability);
}

void SelectUnit(TextureUnit unit) { glActiveTexture(GL_TEXTURE0 + unsigned(unit)); }

void BindTexture(TextureUnit unit, unsigned texture) {
  SelectUnit(unit);
  glBindTexture(GL_TEXTURE_2D, texture);
}

unsigned TargetOf(TextureKind kind) {
  switch (kind) {
    case TextureKind::Cube: return GL_TEXTURE_CUBE_MAP;
    case TextureKind::Volume: return GL_TEXTURE_3D;
    default: return GL_TEXTURE_2D;
  }
}

static std::vector<std::pair<GlObject::Kind, unsigned>>& ReleasedObjects() {
  // Never destroyed, since textures may be released at exit.
  static auto& released = *new std::vector<std::pair<GlObject::Kind, unsigned>>;
  return released;
}

GlObject::GlObject(Kind kind) : kind(kind), context(currentContext) {
  switch (kind) {
    case Buffer: glGenBuffers(1, &name); break;
    case VertexArray: glGenVertexArrays(1, &name); break;
    case Texture: glGenTextures(1, &name); break;
    case Framebuffer: glGenFramebuffers(1, &name); break;
    case Renderbuffer: glGenRenderbuffers(1, &name); break;
    case Program: name = glCreateProgram(); break;
  }
}

GlObject::~GlObject() {
  if (name && context == currentContext) ReleasedObjects().push_back({kind, name});
}

void GlObject::ForgetContext() {
  ++currentContext;
  ReleasedObjects().clear();
}

void GlObject::DeleteReleased() {
  for (auto [kind, name] : ReleasedObjects()) {
    switch (kind) {
      case Buffer: glDeleteBuffers(1, &name); break;
      case VertexArray: glDeleteVertexArrays(1, &name); break;
      case Texture: glDeleteTextures(1, &name); break;
      case Framebuffer: glDeleteFramebuffers(1, &name); break;
      case Renderbuffer: glDeleteRenderbuffers(1, &name); break;
      case Program: glDeleteProgram(name); break;
    }
  }
  ReleasedObjects().clear();
}

void VertexStream::Send(const void* vertices, size_t bytes, size_t stride) {
  const bool isNew = !vertexArray;
  if (isNew) {
    vertexArray = GlObject(GlObject::VertexArray);
    buffer = GlObject(GlObject::Buffer);
  }
  glBindVertexArray(vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, buffer);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(bytes), vertices, GL_STREAM_DRAW);
  if (!isNew) return;
  size_t offset = 0;
  for (unsigned i = 0; i < attributeSizes.size(); ++i) {
    glEnableVertexAttribArray(i);
    glVertexAttribPointer(i, attributeSizes[i], GL_FLOAT, GL_FALSE, GLsizei(stride), reinterpret_cast<void*>(offset));
    glVertexAttribDivisor(i, rate == PerInstance ? 1 : 0);
    offset += size_t(attributeSizes[i]) * sizeof(float);
  }
}

static void SetAttribute(unsigned location, int count, GLenum type, size_t offset) {
  glEnableVertexAttribArray(location);
  const bool isNormalized = type == GL_UNSIGNED_BYTE;  // bytes become numbers from 0 to 1
  glVertexAttribPointer(location, count, type, isNormalized, sizeof(Vertex), reinterpret_cast<void*>(offset));
}

static int SurfaceOf(const Vertex& vertex) { return int(vertex.surface + .5f); }

// Returns the vertex indices of all triangles, sorted by part and surface, and describes these ranges.
static std::vector<uint32_t> SortBySurface(const Mesh& mesh, std::vector<GpuMesh::Range>& ranges) {
  std::vector<uint32_t> indices;
  indices.reserve(mesh.triangles.size());
  ranges.clear();
  // There is one part more than starts, since the first part begins at 0.
  for (size_t part = 0; part <= mesh.submeshStarts.size(); ++part) {
    const size_t from = part ? mesh.submeshStarts[part - 1] : 0;
    const size_t to = part < mesh.submeshStarts.size() ? mesh.submeshStarts[part] : mesh.triangles.size();
    for (int surface = 0; surface < surfaceCount; ++surface) {
      const size_t first = indices.size();
      for (size_t i = from; i + 2 < to; i += 3)
        if (SurfaceOf(mesh.vertices[mesh.triangles[i]]) == surface)
          indices.insert(indices.end(), &mesh.triangles[i], &mesh.triangles[i] + 3);
      const size_t count = indices.size() - first;
      if (count) ranges.push_back({.part = int(part), .surface = surface, .first = int(first), .count = int(count)});
    }
  }
  return indices;
}

void FreeVertices(Mesh& mesh) {  // assigning {} would keep the memory
  mesh.vertices = std::vector<Vertex>();
  mesh.triangles = std::vector<uint32_t>();
}
bool IsEmpty(const Mesh& mesh) { return mesh.triangles.empty() && !(mesh.gpuCopy && mesh.gpuCopy->indexCount); }

GpuMesh& Upload(Mesh& mesh) {
  if (!mesh.gpuCopy) mesh.gpuCopy = std::make_shared<GpuMesh>();
  GpuMesh& gpuMesh = *mesh.gpuCopy;
  const bool isNew = !gpuMesh.vertexArray;
  if (!isNew && gpuMesh.uploadedVersion == mesh.version) return gpuMesh;
  gpuMesh.uploadedVersion = mesh.version;
  if (isNew) {
    gpuMesh.vertexArray = GlObject(GlObject::VertexArray);
    gpuMesh.vertexBuffer = GlObject(GlObject::Buffer);
    gpuMesh.indexBuffer = GlObject(GlObject::Buffer);
  }
  glBindVertexArray(gpuMesh.vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, gpuMesh.vertexBuffer);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh.vertices.size() * sizeof(Vertex)), mesh.vertices.data(), GL_STATIC_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, gpuMesh.indexBuffer);
  const std::vector<uint32_t> indices = SortBySurface(mesh, gpuMesh.ranges);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(uint32_t)), indices.data(), GL_STATIC_DRAW);
  gpuMesh.indexCount = int(indices.size());
  if (gpuMesh.isOnlyCopy) FreeVertices(mesh);
  if (!isNew) return gpuMesh;
  // The locations are those in surface.vert, which has no input 5.
  SetAttribute(0, 3, GL_FLOAT, offsetof(Vertex, position));
  SetAttribute(1, 3, GL_FLOAT, offsetof(Vertex, normal));
  SetAttribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
  SetAttribute(3, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, light));
  SetAttribute(4, 4, GL_FLOAT, offsetof(Vertex, detail));
  SetAttribute(6, 2, GL_FLOAT, offsetof(Vertex, uv));
  return gpuMesh;
}

}  // namespace engine
