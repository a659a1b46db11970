/*
 * Manages the lifetime of OpenGL objects and wraps texture bindings and vertex streams. A GlObject
 * remembers the number of the context it was created in; its destructor merely puts the name on a
 * shared list, which DeleteReleased later passes to OpenGL. ForgetContext raises the context
 * number, after which older objects convert to 0 and are no longer listed. VertexStream relies on
 * this to create its buffer at the first Send, and again after a context was lost.
 */
#include "engine/render/GpuObjects.h"
#include <epoxy/gl.h>
#include "engine/render/Texture.h"

namespace engine {

void SetCapability(unsigned capability, bool on) {
  if (on) glEnable(capability);
  else glDisable(capability);
}

void SelectUnit(TextureUnit unit) { glActiveTexture(GL_TEXTURE0 + unsigned(unit)); }

// The unit stays selected afterwards, so later texture calls act on it.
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
  // A name from a lost context must not be listed: the new context may use the same number for
  // another object.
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

void VertexStream::CreateBuffer(size_t vertexSize) {
  vertexArray = GlObject(GlObject::VertexArray);
  buffer = GlObject(GlObject::Buffer);
  glBindVertexArray(vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, buffer);
  // Attributes follow each other without gaps: sizes of 3, 4 and 2 floats begin at bytes 0, 12 and
  // 28.
  size_t offset = 0;
  for (unsigned location = 0; location < attributeSizes.size(); ++location) {
    const int size = attributeSizes[location];
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, size, GL_FLOAT, GL_FALSE, GLsizei(vertexSize), reinterpret_cast<void*>(offset));
    // 1 advances the attribute once per instance, 0 once per vertex.
    glVertexAttribDivisor(location, rate == PerInstance ? 1 : 0);
    offset += size_t(size) * sizeof(float);
  }
}

void VertexStream::Send(const void* vertices, size_t bytes, size_t vertexSize) {
  if (!vertexArray) CreateBuffer(vertexSize);
  glBindVertexArray(vertexArray);
  glBindBuffer(GL_ARRAY_BUFFER, buffer);
  // This replaces the whole storage, so the number of vertices may differ from call to call.
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(bytes), vertices, GL_STREAM_DRAW);
}

}  // namespace engine
