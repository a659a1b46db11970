// The reflection of a car and its tail lamps on the wet road behind it: stretched towards the camera and broken up by ripples.
#shader "Wet Mirror"
#vertex projector.vert
#blend over
#volume
#include frame.glsl
in vec3 place;
flat in mat4 toBox;
out vec4 result;
uniform vec4 _Color = vec4(1);          // of the car's paint

void main() {
  float solid = Metres(texelFetch(depths, ivec2(gl_FragCoord.xy), 0).r);
  vec3 wall = eye + (place - eye) * (solid / Metres(gl_FragCoord.z)), at = (toBox * vec4(wall, 1.0)).xyz * 2.0;
  vec3 facing = normalize(cross(dFdx(wall), dFdy(wall)));
  if (any(greaterThan(abs(at), vec3(1.0)))) discard;
  float near = at.y * 0.5 + 0.5;                       // 1 at the car
  // The ripples move with the car. If they stayed on the road, they would flicker as the car passes over them.
  float ripple = Cloud(at.xy * vec2(1.8, 10.0) + time * vec2(0.4, 2.6));
  float side = abs(at.x + (ripple - 0.5) * 0.2);
  float lamps = (1.0 - smoothstep(0.0, 0.3, abs(side - 0.62))) * near * near * near * mix(0.3, 1.0, smoothstep(0.25, 0.65, ripple));
  float body = (1.0 - smoothstep(0.6, 0.95, side)) * smoothstep(0.25, 1.0, near) * 0.6;
  float seen = smoothstep(0.15, 0.5, wet) * (1.0 - smoothstep(25.0, 60.0, solid)) * smoothstep(0.88, 0.95, abs(facing.y));  // only on the road, not on tyres or banks
  result = vec4(_Color.rgb * ambientUp * 0.5 * body + vec3(0.8, 0.025, 0.016) * lamps * mix(0.35, 1.0, smoothstep(0.75, 1.0, litWindows)), body) * seen;
}
