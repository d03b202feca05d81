#include "engine/graphics/ViewSprites.h"

#include <algorithm>
#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/graphics/effects/Particles.h"
#include "engine/graphics/effects/SpriteRenderer.h"
#include "engine/scene/Object.h"

namespace engine {

// A sprite is a flat picture in the world: the sun, a puff of smoke, a sign. Sprites that are drawn in one go are a
// run. Blended things are drawn from far to near, so each run is put on their list together with its distance.

namespace {

constexpr int sunQueue = 100, spriteQueue = 200;  // the sun is drawn first, behind all other sprites

// A camera, and where its sprites go.
struct View {
    const Camera& Eye;
    const FrameValues& Values;
    SpriteBatch& Sprites;
    std::vector<BlendedThing>& Blended;
    Vector3 At = Eye.Owner().Position();
    Vector3 Right = Eye.Owner().Rotation() * Vector3::Right, Up = Eye.Owner().Rotation() * Vector3::Up;

    bool Shows(const Object& object) const {
        const std::uint32_t layer = 1u << (object.Layer() & 31);
        return (Eye.Layers & layer) != 0;
    }
    // Adds sprites to the list of blended things.
    void List(int queue, float distance, const SpriteBatch::Run& run) const {
        Blended.push_back({.Queue = queue, .Distance = distance, .Mesh = nullptr, .Sprites = run});
    }
};

// The colour that a white sprite has in the present light. A sprite has no normals, so all of it gets the same light: a
// part of the sun's, and the mean of what comes from above and from below.
Color LightOnSprites(const FrameValues& values) {
    const Vector4 &sun = values.SunLight, &up = values.AmbientUp, &down = values.AmbientDown;
    const auto mix = [](float fromSun, float fromAbove, float fromBelow) {
        return fromSun * 0.4f + (fromAbove + fromBelow) * 0.5f;
    };
    return OnScreen({mix(sun.X, up.X, down.X), mix(sun.Y, up.Y, down.Y), mix(sun.Z, up.Z, down.Z)});
}

// How `color` looks in `light`. `share` says how much the light matters: with 0 the colour ignores it, and glows in the
// dark.
Color Lit(Color color, Color light, float share) {
    const Color full{1, 1, 1, 1};
    return color * Lerp(full, light.WithAlpha(1), share);
}

// Lets a sheet of paper turn over as it falls. Its height shrinks to a line and grows again upside down, and its back
// is darker than its front.
void TurnOver(SpriteBatch::Sprite& sprite, Color& color, const Particle& particle) {
    constexpr float Height = 0.7f;     // of the whole sheet, as a share of its width
    constexpr float Thinnest = 0.06f;  // the share of its height that still shows when one sees only its edge
    constexpr float Shade = 0.3f;      // the share of the light that the back lacks
    constexpr float TurnSpeed = 400;   // degrees a second
    // Each particle has an angle of its own. A part of it is added, so that the sheets don't all turn in step.
    const float angle = (particle.Angle * 0.7f + particle.Age * TurnSpeed) * DegreesToRadians;
    const float turn = std::sin(angle);  // 1 while the front faces the camera, 0 edge-on, -1 for the back
    sprite.Up *= Height * std::copysign(std::max(std::abs(turn), Thinnest), turn);
    sprite.Softness = sprite.Relief = 0;  // a flat rectangle instead of a round puff
    const float light = 1 - Shade * (0.5f - 0.5f * turn);
    color = color * Color{light, light, light, 1};
}

// The particle's shape and place, without its colour.
SpriteBatch::Sprite SpriteOf(const Particle& particle, float size, const ParticleSettings& settings, const View& view) {
    SpriteBatch::Sprite sprite;
    sprite.Center = particle.Position + Vector3::Up * (settings.Rise * size);
    const bool isDrawnOut = settings.Stretch > 0;  // along its flight, as a spark or a drop of rain
    if (isDrawnOut) {
        const Vector3 along = particle.Velocity * (settings.Stretch / 2);
        const Vector3 aside = Cross(along, particle.Position - view.At);
        sprite.Up = along;
        sprite.Right = Normalized(aside) * size;
    } else {
        const float angle = particle.Angle * DegreesToRadians;
        const float c = std::cos(angle) * size, s = std::sin(angle) * size;
        sprite.Right = view.Right * c + view.Up * s;
        sprite.Up = view.Up * c - view.Right * s;
    }
    // SpriteBatch draws a six-sided chip when the softness is below 0, a square when it is 0, and a disc when it is
    // above 0. No particle is to be a square here, so even the sharpest disc gets a little softness.
    constexpr float Chip = -1, SharpDisc = 0.02f;
    const bool isChip = settings.Softness < 0;
    sprite.Softness = isChip ? Chip : std::max(settings.Softness, SharpDisc);
    sprite.Relief = 0.34f * settings.Lit;  // shades it like a ball
    return sprite;
}

void AddParticles(const View& view, const Particles& emitter) {
    const std::vector<Particle>& alive = emitter.Alive();
    if (alive.empty() || emitter.Opacity <= 0 || !view.Shows(emitter.Owner())) return;
    const ParticleSettings& settings = emitter.Settings;
    const Color light = LightOnSprites(view.Values);
    const SpriteBatch::Run run{view.Sprites.Count(), static_cast<int>(alive.size()), settings.Blending,
                               settings.IsRagged ? Texture::Puff().get() : nullptr};
    // Some emitters spare an object: a particle that would hide it from the camera is drawn nearly transparent.
    // `toSpared` turns places in the world into places in the axes of that object.
    const Matrix4 toSpared = emitter.KeepsVisible ? emitter.KeepsVisible->World().Inverse() : Matrix4{};
    const Vector3 eye = toSpared.Point(view.At);
    Vector3 middle;
    for (const Particle& particle : alive) {
        const float life = particle.Age / particle.Life;
        float size = particle.Size * settings.SizeOverLife.At(life) * 0.5f;
        // Close to the camera, a sheet of paper would fill the picture. There it shrinks, and seems farther away.
        constexpr float LargestSheet = 0.025f;  // half its width, as a share of its distance
        if (settings.IsPaper) size = std::min(size, Distance(particle.Position, view.At) * LargestSheet);
        SpriteBatch::Sprite sprite = SpriteOf(particle, size, settings, view);
        Color color = Lit(emitter.ColorAt(life) * particle.Tint, light, settings.Lit);
        if (settings.IsPaper) TurnOver(sprite, color, particle);
        color.A *= emitter.Opacity;
        if (emitter.KeepsVisible) color.A *= Particles::KeptOpacity(eye, toSpared.Point(sprite.Center));
        sprite.Color = PackColor(color);
        view.Sprites.Add(sprite);
        middle += particle.Position;
    }
    middle = middle / static_cast<float>(alive.size());
    view.List(spriteQueue, Distance(middle, view.At), run);
}

// The share of a lamp's glow that reaches the camera: 0 from the side and from behind.
float GlowTowards(Vector3 eye, const SpriteRenderer& lamp) {
    constexpr float Gone = 0.15f, Full = 0.8f;  // cosines of the angle from which it is seen
    const Matrix4& place = lamp.Owner().World();
    const float facing = Dot(Normalized(eye - place.Position()), Normalized(place.Direction(Vector3::Forward)));
    return SmoothStep(0, 1, InverseLerp(Gone, Full, facing));
}

// Moves a sprite towards the camera and shrinks it by as much, so that it looks the same, but isn't cut by the ground.
void LiftToEye(SpriteBatch::Sprite& sprite, float lift, Vector3 eye) {
    const float share = std::min(lift / std::max(Distance(sprite.Center, eye), 0.01f), 0.5f);
    sprite.Center = Lerp(sprite.Center, eye, share);
    sprite.Right *= 1 - share;
    sprite.Up *= 1 - share;
}

void AddSprite(const View& view, const SpriteRenderer& shown) {
    const Object& owner = shown.Owner();
    if (!view.Shows(owner)) return;
    const Matrix4& place = owner.World();
    SpriteBatch::Sprite sprite;
    sprite.Right = place.Direction(Vector3::Right) * (shown.Size.X / 2);
    sprite.Up = place.Direction(Vector3::Up) * (shown.Size.Y / 2);
    sprite.Center = place.Position();
    sprite.Color = PackColor(shown.Tint);
    sprite.Softness = shown.Softness;
    if (shown.IsLamp) {
        const float glow = GlowTowards(view.At, shown);
        if (glow <= 0) return;
        sprite.Right = view.Right * Length(sprite.Right);
        sprite.Up = view.Up * Length(sprite.Up);
        sprite.Color = PackColor(shown.Tint.WithAlpha(shown.Tint.A * glow));
    }
    if (shown.Lift > 0) LiftToEye(sprite, shown.Lift, view.At);
    view.List(spriteQueue, Distance(place.Position(), view.At),
              {view.Sprites.Count(), 1, shown.Blending, shown.Texture.get()});
    view.Sprites.Add(sprite);
}

// A disc of light, so far away that everything hides it.
void AddSun(const View& view, const Atmosphere& air) {
    if (view.Eye.Clear != Camera::Background::Sky || air.SunSize <= 0 || view.Eye.Orthographic) return;
    const Vector3 toSun{view.Values.ToSun.X, view.Values.ToSun.Y, view.Values.ToSun.Z};
    const float distance = view.Eye.Far * 0.95f;
    // How far the sun is from the camera along the direction in which the camera looks.
    const float depth = distance * Dot(toSun, view.Eye.Owner().Rotation() * Vector3::Forward);
    const bool isBehindCamera = depth <= 0;
    if (isBehindCamera) return;
    // A camera draws the same thing larger near the edge of the picture than in the middle. The depth of the sun gets
    // smaller towards the edge. So with a size that follows the depth, the sun looks equally large everywhere.
    const float size = depth * std::tan(air.SunSize * DegreesToRadians);
    SpriteBatch::Sprite sprite;
    sprite.Center = view.At + toSun * distance;
    sprite.Right = view.Right * size;
    sprite.Up = view.Up * size;
    sprite.Softness = 0.35f;
    sprite.Color = PackColor(Lerp(air.SunGlow, Color{1, 1, 1, 1}, 0.75f));
    view.List(sunQueue, distance, {view.Sprites.Count(), 1, Blend::Alpha});
    view.Sprites.Add(sprite);
}

}  // namespace

void AddSprites(const Camera& eye, const FrameValues& values, const Atmosphere& air, SpriteBatch& sprites,
                std::vector<BlendedThing>& blended) {
    const View view{eye, values, sprites, blended};
    AddSun(view, air);
    for (const Particles* emitter : Particles::Active()) AddParticles(view, *emitter);
    for (const SpriteRenderer* sprite : SpriteRenderer::Active()) AddSprite(view, *sprite);
}

}  // namespace engine
