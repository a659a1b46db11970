#include "engine/interface/Painting.h"
#include <epoxy/gl.h>
#include <unordered_map>
#include "engine/render/Shader.h"

namespace engine {

// The area that the mask lets through
static Box MaskBounds(const SoftMask& mask) {
  Box bounds{Vector2(INFINITY), Vector2(-INFINITY)};
  for (const float x : {mask.area.x, mask.area.z})
    for (const float y : {mask.area.y, mask.area.w}) {
      const Vector2 corner = mask.toTexture.InverseOf({x, y});
      bounds = bounds.Union({corner, corner});
    }
  return bounds;
}

void Painting::Add(const ElementMesh& element, const DrawState& drawState) {
  if (element.indices.empty()) return;
  const bool isMasked = drawState.softMask.area.z > 0;
  const Box visibleBounds = isMasked ? element.bounds.Intersection(MaskBounds(drawState.softMask)) : element.bounds;
  const bool isVisible = visibleBounds.min.x < visibleBounds.max.x && visibleBounds.min.y < visibleBounds.max.y;
  if (!isVisible) {
    if (drawState.texture)
      batches.push_back({drawState, nextIndex, nextIndex});  // keeps the texture loaded for when the element becomes visible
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
  const Element position{element.version, nextVertex, nextIndex};
  if (elements[nextElement] != position) {
    elements[nextElement] = position;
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
  return a ^ a >> 32;
}

// Hash of everything in a DrawState that affects the picture.
static uint64_t DrawStateHash(const DrawState& drawState) {
  uint64_t hash = std::hash<std::string_view>()({reinterpret_cast<const char*>(&drawState.softMask), sizeof(SoftMask)});
  hash = CombinedHash(hash, drawState.texture ? drawState.texture->PictureId() : 0);
  const Material* material = drawState.material.Get();
  if (!material) return hash;
  hash = CombinedHash(hash, std::hash<Ref<Material>>()(drawState.material));
  hash = CombinedHash(hash, std::hash<Ref<Shader>>()(material->GetShader()));
  for (const std::string& keyword : material->Keywords()) hash = CombinedHash(hash, std::hash<std::string>()(keyword));
  hash = CombinedHash(CombinedHash(hash, material->Version()), ShaderGlobals().Version());
  for (const ShaderValues::Value& value : material->All())
    hash = CombinedHash(hash, value.texture ? value.texture->PictureId() : 0);
  return hash;
}

std::vector<Painting::ElementState> Painting::ElementStates() const {
  std::vector<ElementState> states;
  states.reserve(nextElement);
  size_t i = 0;
  for (const Batch& batch : batches) {
    const uint64_t stateHash = DrawStateHash(batch.drawState);
    for (; i < nextElement && elements[i].firstIndex < batch.end; ++i)
      states.push_back({CombinedHash(stateHash, elements[i].version), bounds[i]});
  }
  return states;
}

// Elements that are shown in the same order as before haven't changed, whatever was added or removed between them.
std::vector<Vector4> Painting::ChangedAreas() const {
  std::unordered_map<uint64_t, size_t> oldIndices;
  for (size_t i = 0; i < shownStates.size(); ++i) oldIndices[shownStates[i].hash] = i;
  std::vector<Vector4> areas;
  const auto add = [&](const ElementState& state) { areas.emplace_back(state.bounds.min, state.bounds.max); };
  size_t next = 0;  // index into `shownStates`
  for (const ElementState& state : ElementStates()) {
    const auto old = oldIndices.find(state.hash);
    if (old == oldIndices.end() || old->second < next) {
      add(state);
      continue;
    }
    for (; next < old->second; ++next) add(shownStates[next]);
    ++next;
  }
  for (; next < shownStates.size(); ++next) add(shownStates[next]);
  return areas;
}

// Uploads only what has changed, unless the buffer is too small.
template <class T, class Range>
static void Send(unsigned target, unsigned buffer, const std::vector<T>& all, Range& dirty, size_t& bufferSize) {
  glBindBuffer(target, buffer);
  if (bufferSize < all.size()) {
    glBufferData(target, GLsizeiptr(all.size() * sizeof(T)), all.data(), GL_DYNAMIC_DRAW);
    bufferSize = all.size();
  } else if (dirty.begin < dirty.end)
    glBufferSubData(
        target, GLintptr(dirty.begin * sizeof(T)), GLsizeiptr((dirty.end - dirty.begin) * sizeof(T)), all.data() + dirty.begin);
  dirty = {};
}

void Painting::Upload() {
  const bool isNew = !vertexArray;
  if (isNew) {
    vertexArray = GlObject(GlObject::VertexArray);
    for (GlObject& buffer : buffers) buffer = GlObject(GlObject::Buffer);
    bufferSizes[0] = bufferSizes[1] = 0;
  }
  glBindVertexArray(vertexArray);
  Send(GL_ARRAY_BUFFER, buffers[0], vertices, dirtyVertices, bufferSizes[0]);
  Send(GL_ELEMENT_ARRAY_BUFFER, buffers[1], indices, dirtyIndices, bufferSizes[1]);
  if (!isNew) return;
  auto attribute = [](unsigned location, int count, unsigned type, size_t offset) {
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, count, type, type == GL_UNSIGNED_BYTE, sizeof(ElementVertex), reinterpret_cast<void*>(offset));
  };
  attribute(0, 2, GL_FLOAT, offsetof(ElementVertex, position));
  attribute(1, 2, GL_FLOAT, offsetof(ElementVertex, uv));
  attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(ElementVertex, color));
  attribute(3, 4, GL_FLOAT, offsetof(ElementVertex, clip));
  attribute(4, 2, GL_FLOAT, offsetof(ElementVertex, relativePosition));
  attribute(5, 1, GL_FLOAT, offsetof(ElementVertex, rotated));
}

}  // namespace engine
