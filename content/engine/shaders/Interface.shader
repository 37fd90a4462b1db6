// Everything flat: shapes, pictures and characters (Drawing.h), told apart by `kind`. Lengths are in units of the sheet.
// Colours leave multiplied by their alpha. Only with MIXED does it draw characters. With TEXTURES it draws pictures, too,
// from one texture, or from six if it is MIXED: most sheets have none, and reading six would cost more than all the rest.

#ifdef VERTEX

layout(location = 0) in vec2 position;
layout(location = 1) in vec2 local;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec2 halfSize;
layout(location = 4) in vec4 lengths;
layout(location = 5) in vec4 color;
layout(location = 6) in vec4 edgeColor;
layout(location = 7) in uvec4 kind;
uniform mat4 projection;
out vec2 atLocal, atUv;
flat out vec2 atHalf;
flat out vec4 atLengths, atEdgeColor;
flat out vec2 arcEnd;
flat out uvec4 atKind;
out vec4 atColor;

void main() {
  atLocal = local, atUv = uv, atHalf = halfSize, atLengths = lengths;
  atColor = color, atEdgeColor = edgeColor, atKind = kind;
  arcEnd = vec2(sin(lengths.w * 6.2831853), cos(lengths.w * 6.2831853));
  gl_Position = projection * vec4(position, 0.0, 1.0);
}

#else

in vec2 atLocal, atUv;
flat in vec2 atHalf;
flat in vec4 atLengths, atEdgeColor;  // lengths: radius, edge, softness, arc
flat in uvec4 atKind;                 // texture, rounded corners, straight corners and glint, pattern
flat in vec2 arcEnd;                  // where the shown part of a turn ends, seen from the middle
in vec4 atColor;
out vec4 result;

vec4 multiplied(vec4 c) { return vec4(c.rgb * c.a, c.a); }

#ifdef MIXED
uniform mediump sampler2D glyphs;  // otherwise phones may round its distances

// The image `glyphs` is 2048 pixels wide, and holds distances to the characters' outlines, up to 6 of its pixels.
// atHalf.x: the size at which this character is drawn there, in pixels.
vec4 character() {
  vec2 texel = atUv * 2048.0;
  float pixel = 0.7071 * length(vec2(length(dFdx(texel)), length(dFdy(texel))));
  float distance = (texture(glyphs, atUv).r - 0.50196) * 12.0 + atLengths.x * atHalf.x;
  float blur = max(pixel, atLengths.z * 2.0 * atHalf.x), outline = min(atLengths.y * atHalf.x, 6.0 - 0.5 * blur);
  float inside = clamp(distance / blur + 0.5, 0.0, 1.0);
  if (outline <= 0.0) return multiplied(atColor) * inside;
  float whole = clamp((distance + outline) / blur + 0.5, 0.0, 1.0);
  return mix(multiplied(atEdgeColor), multiplied(atColor), inside) * whole;
}
#endif

float distanceToShape(vec2 p) {
  uint corner = p.y > 0.0 ? (p.x < 0.0 ? 1u : 2u) : (p.x > 0.0 ? 4u : 8u);
  float radius = (atKind.y & corner) != 0u ? atLengths.x : 0.0;
  vec2 q = abs(p) - atHalf;
  if ((atKind.z & 1u) != 0u) return max(max(q.x, q.y), (q.x + q.y + radius) * 0.7071);
  q += radius;
  return min(max(q.x, q.y), 0.0) + length(max(q, 0.0)) - radius;
}

// The shown part of a turn begins at the top and goes clockwise: to the right of one line and to the left of another.
float distanceToArc() {
  float start = -atLocal.x, end = atLocal.x * arcEnd.y - atLocal.y * arcEnd.x;
  return atLengths.w < 0.5 ? max(start, end) : min(start, end);
}

float patternStrength() {
  if (atKind.w == 0u) return 1.0;
  vec2 p = atLocal + atHalf;
  if (atKind.w == 1u) {  // stripes
    float across = abs(fract((p.x + p.y) / 48.0) - 0.5) * 48.0;
    return clamp((across - 12.0) * 0.7071 + 0.5, 0.0, 1.0);
  }
  if (atKind.w == 2u) {  // dots that shrink upwards
    vec2 cell = p / 20.0;
    cell.x += 0.5 * mod(floor(cell.y), 2.0);
    float size = 8.5 * (1.0 - p.y / (2.0 * atHalf.y));
    return clamp(size - length(fract(cell) - 0.5) * 20.0, 0.0, 1.0);
  }
  vec2 grid = vec2(1.0, 1.7320508), cell = p / 64.0;  // honeycomb: lines between six-sided cells
  vec2 a = mod(cell, grid) - grid * 0.5, b = mod(cell - grid * 0.5, grid) - grid * 0.5;
  vec2 near = abs(dot(a, a) < dot(b, b) ? a : b);
  float line = (0.5 - max(near.x, dot(near, vec2(0.5, 0.8660254)))) * 64.0;
  return clamp(2.5 - line, 0.0, 1.0);
}

// A slanted band, a fifth as wide as what it passes over.
float glintStrength() {
  float place = float(atKind.z >> 1u) / 127.0 * 1.8 - 0.4;
  float at = (atLocal.x - 0.4 * atLocal.y) / (2.0 * atHalf.x) + 0.5;
  return 0.5 * smoothstep(0.13, 0.05, abs(at - place));
}

#ifdef TEXTURES
uniform sampler2D texture2;
#ifdef MIXED
uniform sampler2D texture3, texture4, texture5, texture6, texture7;
#endif
vec4 picture(uint slot) {
#ifdef MIXED
  if (slot == 3u) return texture(texture3, atUv);
  if (slot == 4u) return texture(texture4, atUv);
  if (slot == 5u) return texture(texture5, atUv);
  if (slot == 6u) return texture(texture6, atUv);
  if (slot == 7u) return texture(texture7, atUv);
#endif
  return texture(texture2, atUv);
}
#endif

void main() {
#ifdef MIXED
  if (atKind.x == 1u) {
    result = character();
    return;
  }
#endif
  float pixel = 0.7071 * length(vec2(length(dFdx(atLocal)), length(dFdy(atLocal))));
  float distance = distanceToShape(atLocal), softness = atLengths.z;
  float whole = softness > 0.0 ? 1.0 - smoothstep(-softness, softness, distance) : clamp(0.5 - distance / pixel, 0.0, 1.0);
  if (atLengths.w < 1.0) whole *= clamp(0.5 - distanceToArc() / pixel, 0.0, 1.0);
  vec4 color = multiplied(atColor) * patternStrength();
#ifdef TEXTURES
  if (atKind.x != 0u) color *= picture(atKind.x);
#endif
  if (atKind.z > 1u) color.rgb = mix(color.rgb, vec3(color.a), glintStrength());
  if (atLengths.y > 0.0) {
    float inside = clamp(0.5 - (distance + atLengths.y) / pixel, 0.0, 1.0);
    vec4 edge = multiplied(atEdgeColor);
    color = mix(edge + color * (1.0 - edge.a), color, inside);
  }
  result = color * whole;
  if (atKind.x == 0u && atUv.x > 0.0) {  // a darker side below it
    float side = clamp(0.5 - distanceToShape(atLocal + vec2(0.0, atUv.x)) / pixel, 0.0, 1.0);
    result += multiplied(vec4(atColor.rgb * vec3(0.52, 0.47, 0.55), atColor.a)) * side * (1.0 - whole);
  }
}

#endif
