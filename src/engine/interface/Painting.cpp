#include "engine/interface/Painting.h"
#include <epoxy/gl.h>
#include <unordered_map>
#include "engine/render/Shader.h"

namespace engine {

// Returns the bounding box of the area that the mask lets through, in painted pixels.
static Box MaskBounds(const SoftMask& mask) {
  Box bounds{Vector2(INFINITY), Vector2(-INFINITY)};
  for (const float x : {mask.area.min.x, mask.area.max.x})
    for (const float y : {mask.area.min.y, mask.area.max.y}) {
      const Vector2 corner = mask.toTexture.InverseOf({x, y});
      bounds = bounds.Union({corner, corner});
    }
  return bounds;
}

void Painting::Add(const ElementMesh& element, const DrawState& drawState) {
  if (element.indices.empty()) return;
  const bool isMasked = drawState.softMask.IsActive();
  const Box visibleBounds = isMasked ? element.bounds.Intersection(MaskBounds(drawState.softMask)) : element.bounds;
  const bool isVisible = visibleBounds.min.x < visibleBounds.max.x && visibleBounds.min.y < visibleBounds.max.y;
  if (!isVisible) {
    // A batch without triangles: DrawStateHash asks its texture for the PictureId, which keeps it on the graphics card until the
    // element becomes visible.
    if (drawState.texture) batches.push_back({drawState, nextIndex, nextIndex});
    return;
  }
  // An element that needs the expensive shader gets a batch of its own, since its neighbours would have to use it, too.
  const bool canUsePlainShader = element.canUsePlainShader && !isMasked;
  const bool continuesBatch =
      !batches.empty() && batches.back().drawState == drawState && batches.back().canUsePlainShader == canUsePlainShader;
  if (!continuesBatch) batches.push_back({drawState, nextIndex, nextIndex, canUsePlainShader});

  if (nextElement == elements.size()) elements.push_back({});
  bounds.resize(elements.size());
  bounds[nextElement] = visibleBounds;
  const StoredElement stored{element.version, nextVertex, nextIndex};
  const bool isStoredAlready = elements[nextElement] == stored;  // unchanged since the last rebuild
  if (!isStoredAlready) {
    elements[nextElement] = stored;
    CopyTriangles(element);
  }
  ++nextElement;
  nextVertex += element.vertices.size();
  nextIndex += element.indices.size();
  batches.back().end = nextIndex;
}

// Copies an element's triangles to the next position, and marks what has changed there.
void Painting::CopyTriangles(const ElementMesh& element) {
  const size_t vertexEnd = nextVertex + element.vertices.size();
  const size_t indexEnd = nextIndex + element.indices.size();
  if (vertices.size() < vertexEnd) vertices.resize(vertexEnd);
  if (indices.size() < indexEnd) indices.resize(indexEnd);
  std::ranges::copy(element.vertices, vertices.begin() + ptrdiff_t(nextVertex));
  dirtyVertices.Add(nextVertex, vertexEnd);
  for (size_t i = 0; i < element.indices.size(); ++i) {
    const uint32_t vertex = uint32_t(nextVertex) + element.indices[i];
    if (indices[nextIndex + i] == vertex) continue;
    indices[nextIndex + i] = vertex;
    dirtyIndices.Add(nextIndex + i, nextIndex + i + 1);
  }
}

static uint64_t CombinedHash(uint64_t a, uint64_t b) {
  a = (a ^ b) * 0x9E3779B97F4A7C15;
  return a ^ (a >> 32);
}

// Hash of everything in a DrawState that affects the picture. Different states could have the same hash, but with 64 bits that
// never happens in practice.
static uint64_t DrawStateHash(const DrawState& drawState) {
  // A SoftMask consists of floats only, so it has no padding between them.
  uint64_t hash = std::hash<std::string_view>()({reinterpret_cast<const char*>(&drawState.softMask), sizeof(SoftMask)});
  hash = CombinedHash(hash, drawState.texture ? drawState.texture->PictureId() : 0);
  const Material* material = drawState.material.Get();
  if (!material) return hash;
  hash = CombinedHash(hash, std::hash<Ref<Material>>()(drawState.material));
  hash = CombinedHash(hash, std::hash<Ref<Shader>>()(material->GetShader()));
  for (const std::string& keyword : material->Keywords()) hash = CombinedHash(hash, std::hash<std::string>()(keyword));
  hash = CombinedHash(CombinedHash(hash, material->Version()), ShaderGlobals().Version());
  for (const ShaderValues::Value& value : material->All())  // a texture's picture can change without the material's version
    hash = CombinedHash(hash, value.texture ? value.texture->PictureId() : 0);
  return hash;
}

std::vector<Painting::Appearance> Painting::Appearances() const {
  std::vector<Appearance> appearances;
  appearances.reserve(nextElement);
  size_t i = 0;
  for (const Batch& batch : batches) {
    const uint64_t stateHash = DrawStateHash(batch.drawState);
    // The elements of this batch: elements and batches have the same order.
    for (; i < nextElement && elements[i].firstIndex < batch.end; ++i)
      appearances.push_back({CombinedHash(stateHash, elements[i].version), bounds[i]});
  }
  return appearances;
}

// Walks through the old and the new elements at once. Old ones that are skipped have been removed. New ones have been added, or
// have moved behind an element that was above them. With A B C before and B D A now, this returns the areas of A (removed from the
// start), D and A (new), and C.
std::vector<Box> Painting::ChangedAreas() const {
  std::unordered_map<uint64_t, size_t> oldIndices;
  for (size_t i = 0; i < shownAppearances.size(); ++i) oldIndices[shownAppearances[i].hash] = i;
  std::vector<Box> areas;
  size_t nextOld = 0;
  for (const Appearance& current : Appearances()) {
    const auto old = oldIndices.find(current.hash);
    const bool isUnchanged = old != oldIndices.end() && old->second >= nextOld;
    if (!isUnchanged) {
      areas.push_back(current.bounds);
      continue;
    }
    for (; nextOld < old->second; ++nextOld) areas.push_back(shownAppearances[nextOld].bounds);
    ++nextOld;
  }
  for (; nextOld < shownAppearances.size(); ++nextOld) areas.push_back(shownAppearances[nextOld].bounds);
  return areas;
}

// ---- on the graphics card

// Uploads the changed part of `all`, or everything if the buffer is too small.
template <class T, class DirtyRange>
static void UploadChanged(unsigned target, unsigned buffer, const std::vector<T>& all, DirtyRange& dirty, size_t& room) {
  glBindBuffer(target, buffer);
  if (room < all.size()) {
    glBufferData(target, GLsizeiptr(all.size() * sizeof(T)), all.data(), GL_DYNAMIC_DRAW);
    room = all.size();
  } else if (dirty.begin < dirty.end) {
    const size_t count = dirty.end - dirty.begin;
    glBufferSubData(target, GLintptr(dirty.begin * sizeof(T)), GLsizeiptr(count * sizeof(T)), all.data() + dirty.begin);
  }
  dirty = {};
}

static void SetVertexAttribute(unsigned location, int count, unsigned type, size_t offset) {
  const bool isNormalized = type == GL_UNSIGNED_BYTE;  // colors: 255 becomes 1
  glEnableVertexAttribArray(location);
  glVertexAttribPointer(location, count, type, isNormalized, sizeof(ElementVertex), reinterpret_cast<void*>(offset));
}

void Painting::Upload() {
  const bool isNew = !vertexArray;
  if (isNew) {
    vertexArray = GlObject(GlObject::VertexArray);
    vertexBuffer = GlObject(GlObject::Buffer);
    indexBuffer = GlObject(GlObject::Buffer);
    vertexRoom = indexRoom = 0;
  }
  glBindVertexArray(vertexArray);
  UploadChanged(GL_ARRAY_BUFFER, vertexBuffer, vertices, dirtyVertices, vertexRoom);
  UploadChanged(GL_ELEMENT_ARRAY_BUFFER, indexBuffer, indices, dirtyIndices, indexRoom);
  if (!isNew) return;
  SetVertexAttribute(0, 2, GL_FLOAT, offsetof(ElementVertex, position));
  SetVertexAttribute(1, 2, GL_FLOAT, offsetof(ElementVertex, uv));
  SetVertexAttribute(2, 4, GL_UNSIGNED_BYTE, offsetof(ElementVertex, color));
  SetVertexAttribute(3, 4, GL_FLOAT, offsetof(ElementVertex, clip));
  SetVertexAttribute(4, 2, GL_FLOAT, offsetof(ElementVertex, relativePosition));
  SetVertexAttribute(5, 1, GL_FLOAT, offsetof(ElementVertex, needsSmoothing));
}

}  // namespace engine
