/*
 * Creates, fills and releases OpenGL objects. Destroying a CardName only queues its name; Sweep,
 * run while the context is current, deletes what has gathered. OnCard uploads a mesh when its
 * version differs from the uploaded one, with its triangles regrouped by part and surface, while
 * VertexStream uploads at each Send. After ContextGone old names read as 0, so both create their
 * objects again at the next use.
 */
#include "engine/render/Card.h"
#include <epoxy/gl.h>
#include <cstddef>
#include "engine/core/Mesh.h"

namespace engine {

static std::vector<std::pair<CardName::Kind, unsigned>>& Left() {
  // Never destroyed, since textures may be released at exit.
  static auto& left = *new std::vector<std::pair<CardName::Kind, unsigned>>;
  return left;
}

CardName::CardName(Kind kind) : kind(kind), context(current) {
  switch (kind) {
    case Buffer: glGenBuffers(1, &name); break;
    case Vertices: glGenVertexArrays(1, &name); break;
    case Texture: glGenTextures(1, &name); break;
    case Frame: glGenFramebuffers(1, &name); break;
    case Store: glGenRenderbuffers(1, &name); break;
    case Program: name = glCreateProgram(); break;
  }
}

CardName::~CardName() {
  // A moved-from CardName has name 0 and queues nothing, and a name from a lost context no longer
  // refers to an object.
  if (name && context == current) Left().push_back({kind, name});
}

void CardName::ContextGone() {
  ++current;
  // Queued names belong to the lost context; in a new one the same numbers could denote other
  // objects, which Sweep would then delete.
  Left().clear();
}

void CardName::Sweep() {
  for (auto [kind, name] : Left()) switch (kind) {
      case Buffer: glDeleteBuffers(1, &name); break;
      case Vertices: glDeleteVertexArrays(1, &name); break;
      case Texture: glDeleteTextures(1, &name); break;
      case Frame: glDeleteFramebuffers(1, &name); break;
      case Store: glDeleteRenderbuffers(1, &name); break;
      case Program: glDeleteProgram(name); break;
    }
  Left().clear();
}

void VertexStream::Send(const void* vertices, size_t bytes, size_t stride) {
  const bool fresh = !array;
  if (fresh) {
    array = CardName(CardName::Vertices);
    buffer = CardName(CardName::Buffer);
  }
  glBindVertexArray(array);
  glBindBuffer(GL_ARRAY_BUFFER, buffer);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(bytes), vertices, GL_STREAM_DRAW);
  size_t offset = 0;
  // The vertex array keeps this layout, so it is set only once. Fields {3, 2} give location 0 the
  // offset 0 and location 1 the offset 12.
  for (unsigned i = 0; fresh && i < fields.size(); offset += size_t(fields[i++]) * 4) {
    glEnableVertexAttribArray(i);
    glVertexAttribPointer(i, fields[i], GL_FLOAT, GL_FALSE, GLsizei(stride), reinterpret_cast<void*>(offset));
    glVertexAttribDivisor(i, isForInstances);
  }
}

static void Field(unsigned place, int count, GLenum type, size_t offset) {
  glEnableVertexAttribArray(place);
  // Bytes are normalised, so 255 reaches the shader as 1.0.
  glVertexAttribPointer(place, count, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex), reinterpret_cast<void*>(offset));
}

static std::vector<uint32_t> Sorted(const Mesh& mesh, std::vector<MeshOnCard::Range>& ranges) {
  std::vector<uint32_t> corners;
  corners.reserve(mesh.triangles.size());
  ranges.clear();
  for (size_t part = 0; part <= mesh.parts.size(); ++part) {
    // An entry of parts is the index at which a part ends: with {6} and 12 indices, part 0 covers
    // 0 to 5 and part 1 covers 6 to 11.
    const size_t from = part ? mesh.parts[part - 1] : 0, to = part < mesh.parts.size() ? mesh.parts[part] : mesh.triangles.size();
    for (int surface = 0; surface < surfaceCount; ++surface) {
      const size_t first = corners.size();
      // The first corner alone decides a triangle's surface, and 1.8 counts as surface 2.
      for (size_t i = from; i + 2 < to; i += 3)
        if (int(mesh.vertices[mesh.triangles[i]].surface + .5f) == surface)
          corners.insert(corners.end(), &mesh.triangles[i], &mesh.triangles[i] + 3);
      if (corners.size() > first) ranges.push_back({int(part), surface, int(first), int(corners.size() - first)});
    }
  }
  return corners;
}

void FreeVertices(Mesh& mesh) {  // assigning {} would keep the memory
  mesh.vertices = std::vector<Vertex>();
  mesh.triangles = std::vector<uint32_t>();
}
// After FreeVertices the triangles are gone from memory, but corners still tells that the card has
// them.
bool IsEmpty(const Mesh& mesh) { return mesh.triangles.empty() && !(mesh.onCard && mesh.onCard->corners); }

MeshOnCard& OnCard(Mesh& mesh) {
  if (!mesh.onCard) mesh.onCard = std::make_shared<MeshOnCard>();
  MeshOnCard& card = *mesh.onCard;
  const bool fresh = !card.vertices;
  if (!fresh && card.version == mesh.version) return card;
  card.version = mesh.version;
  if (fresh) card.vertices = CardName(CardName::Vertices);
  if (fresh)
    for (CardName& buffer : card.buffers) buffer = CardName(CardName::Buffer);
  // The vertex array records the element buffer that is bound below, so it must be bound first.
  glBindVertexArray(card.vertices);
  glBindBuffer(GL_ARRAY_BUFFER, card.buffers[0]);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh.vertices.size() * sizeof(Vertex)), mesh.vertices.data(), GL_STATIC_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, card.buffers[1]);
  const std::vector<uint32_t> corners = Sorted(mesh, card.ranges);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(corners.size() * 4), corners.data(), GL_STATIC_DRAW);
  card.corners = int(corners.size());
  // FreeVertices leaves the version alone, so the next call returns early instead of uploading the
  // emptied vectors.
  if (card.isOnlyCopy) FreeVertices(mesh);
  if (!fresh) return card;
  Field(0, 3, GL_FLOAT, offsetof(Vertex, position));
  Field(1, 3, GL_FLOAT, offsetof(Vertex, normal));
  Field(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, colour));
  Field(3, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, light));
  Field(4, 4, GL_FLOAT, offsetof(Vertex, detail));
  Field(6, 2, GL_FLOAT, offsetof(Vertex, uv));
  return card;
}

}  // namespace engine
