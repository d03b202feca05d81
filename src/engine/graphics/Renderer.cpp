#include "engine/graphics/Renderer.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <memory>
#include <tuple>
#include <vector>

#include "engine/base/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/DrawAhead.h"
#include "engine/graphics/DrawList.h"
#include "engine/graphics/FineTarget.h"
#include "engine/graphics/FrameValues.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/ShadowMap.h"
#include "engine/graphics/ViewSprites.h"
#include "engine/graphics/Window.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/graphics/effects/PostPicture.h"
#include "engine/graphics/effects/SkidStrips.h"
#include "engine/graphics/effects/Sky.h"
#include "engine/scene/Object.h"

namespace engine {

// Two things can lie over the world, and change how it is drawn. Behind a veil, the world is only a background: cameras
// with effects draw it soft, which means out of focus and at half the width and height. Behind a curtain, the world
// can't be seen at all. As it takes long to draw something for the first time, a new scene is drawn once while the
// curtain still hides it. DrawAhead lets each frame draw only a few pieces of the scene.

namespace {

// What one camera draws in a frame.
struct Pass {
    Camera* Eye = nullptr;
    const PostEffects* Effects = nullptr;  // null: none are shown
    bool IsSoft = false;                   // drawn as behind a veil
    DrawList Meshes;
    std::vector<BlendedThing> Blended;
    FrameValues Values;
};

struct State {
    std::vector<Camera*> Cameras;  // of this frame, in drawing order
    // One for each camera, in the same order. Passes are never removed, so that later frames can use their memory
    // again: this frame uses only the first `PassCount` of them.
    std::vector<std::unique_ptr<Pass>> Passes;
    std::size_t PassCount = 0;
    std::vector<MeshInstance> Instances;
    SpriteBatch Sprites;
    ShadowMap Shadows;
    engine::Sky Sky;
    PostPicture Post;
    FineTarget Fine;
    Renderer::Statistics Statistics;
    unsigned ValuesBuffer = 0;
    std::int64_t Frame = 0;
    bool IsVeiled = false;
    double LastVeiled = -1;      // the last moment with a veil, by Time::UnscaledNow
    bool IsPictureSoft = false;  // true when the last picture was drawn soft
};

State& TheState() {
    static State state;
    return state;
}

bool SunCastsShadows() { return Light::Sun() && Light::Sun()->CastsShadows; }

void Gather(Pass& pass, const Atmosphere& air, State& state) {
    const Camera& eye = *pass.Eye;
    DrawList::View view{Frustum(pass.Values.ViewProjection), eye.Owner().Position(), eye.Layers};
    if (SunCastsShadows()) view.Shadows = state.Shadows.Reach();
    const Vector4& headlights = pass.Values.BeamFrom;  // where they stand, and in W how far they reach
    view.BeamFrom = {headlights.X, headlights.Y, headlights.Z};
    view.BeamReach = headlights.W;
    pass.Meshes.GatherSeen(view, state.Instances);
    pass.Blended.clear();
    AddSprites(eye, pass.Values, air, state.Sprites, pass.Blended);
    for (const DrawList::Batch& batch : pass.Meshes.Blended())
        pass.Blended.push_back({batch.Item->Queue, batch.Distance, &batch, {}});
    // Queue by queue, and in each queue from far to near.
    std::sort(pass.Blended.begin(), pass.Blended.end(), [](const BlendedThing& a, const BlendedThing& b) {
        return std::tuple(a.Queue, -a.Distance, a.Sprites.First) < std::tuple(b.Queue, -b.Distance, b.Sprites.First);
    });
}

// The framebuffer that the camera's finished picture is in.
unsigned PictureOf(const Pass& pass, PostPicture& post) {
    constexpr unsigned window = 0;
    if (pass.Eye->Target) return pass.Eye->Target->Framebuffer();
    return pass.Effects ? post.Open(Window::Size()) : window;
}

bool HasFineEdges(const Pass& pass) {
    if (pass.Eye->Target) return pass.Eye->FineEdges;
    // AreWanted is off on a machine that is too slow for the glow: it is too slow for fine edges, too.
    return pass.Eye->FineEdges && pass.Effects && !pass.IsSoft && PostEffects::AreWanted;
}

// Opens the part of the picture that the camera fills, and clears it as the camera says.
void OpenPicture(const Pass& pass, State& state) {
    const Camera& eye = *pass.Eye;
    const unsigned picture = PictureOf(pass, state.Post);
    const Rectangle whole = eye.PixelArea();
    glBindFramebuffer(GL_FRAMEBUFFER, HasFineEdges(pass) ? state.Fine.Open({whole.Width, whole.Height}) : picture);
    const Rectangle area = pass.IsSoft ? PostPicture::SoftPart(whole) : whole;
    glViewport(static_cast<int>(area.X), static_cast<int>(area.Y), static_cast<int>(area.Width),
               static_cast<int>(area.Height));
    const bool fillsAll = eye.Viewport == Rectangle{0, 0, 1, 1};
    Renderer::SetClip(fillsAll ? nullptr : &area);
    glDepthMask(GL_TRUE);
    glClearColor(eye.ClearColor.R, eye.ClearColor.G, eye.ClearColor.B, eye.ClearColor.A);
    glClear(GL_DEPTH_BUFFER_BIT | (eye.Clear == Camera::Background::Color ? GL_COLOR_BUFFER_BIT : 0));
}

void BindFrameValues(const FrameValues& values, unsigned buffer) {
    glBindBuffer(GL_UNIFORM_BUFFER, buffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof values, &values, GL_DYNAMIC_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, buffer);
}

// If textures into which the camera draws are still missing, makes some of them and returns true. Returns false when
// none are missing.
bool MakeMissingPictures(const Pass& pass, State& state) {
    return (pass.Eye->Clear == Camera::Background::Sky && state.Sky.MakePicture()) ||
           (pass.Effects && state.Post.MakePictures(Window::Size()));
}

// Draws what the camera sees. Behind a curtain, the sky's picture must be painted first: until then, the function draws
// nothing else and returns false. After that, TakePiece tells for each piece whether this frame draws it.
bool Draw(Pass& pass, const Atmosphere& air, State& state) {
    const Camera& eye = *pass.Eye;
    BindFrameValues(pass.Values, state.ValuesBuffer);
    const bool showsSky = eye.Clear == Camera::Background::Sky;
    DrawAhead& ahead = DrawAhead::Instance();
    if (showsSky) state.Sky.Paint(air, DirectionToSun());
    if (ahead.IsOn() && state.Sky.IsUnfinished()) return false;
    state.Shadows.Bind(SunCastsShadows());
    OpenPicture(pass, state);
    Renderer::SetDepthTest(true);
    Renderer::SetBlend(Blend::Opaque);
    // The sky is drawn between two parts of the solid things. Without a graphics card, other cores then fill the sky
    // while this core prepares the second part.
    pass.Meshes.DrawFront();
    if (showsSky && ahead.TakePiece()) state.Sky.Draw();
    pass.Meshes.DrawBack();
    Renderer::SetBlend(Blend::Alpha);
    Renderer::SetTwoSided(true);  // for the skid strips: meshes and sprites set it themselves
    for (SkidStrips* strips : SkidStrips::Active()) {
        const std::uint32_t layer = 1u << (strips->Owner().Layer() & 31);
        if (eye.Layers & layer) strips->Draw();
    }
    for (const BlendedThing& thing : pass.Blended) {
        if (!ahead.TakePiece()) continue;
        if (!thing.Mesh) {
            state.Sprites.Draw(thing.Sprites);
            continue;
        }
        Renderer::SetBlend(thing.Mesh->Item->Look->Blending());
        DrawList::Draw(*thing.Mesh);
    }
    pass.Meshes.DrawFading();
    if (HasFineEdges(pass)) state.Fine.MoveTo(PictureOf(pass, state.Post));
    return true;
}

// How much of the blur is left after a veil has gone: 1 at that moment, then less and less, down to 0.
float LeftOfBlur(const State& state) {
    constexpr float sharpens = 0.25f;  // seconds
    const float left = 1 - static_cast<float>(Time::UnscaledNow() - state.LastVeiled) / sharpens;
    return std::max(left, 0.0f);
}

void FinishPicture(const Pass& pass, State& state) {
    PostPicture& post = state.Post;
    const PostEffects& effects = *pass.Effects;
    DrawAhead& ahead = DrawAhead::Instance();
    const bool areOn = effects.IsActive() && PostEffects::AreWanted;
    if (!ahead.IsOn()) {
        if (pass.IsSoft) return post.FinishSoftly(effects);
        if (!areOn) return post.FinishPlainly(effects);
        post.Finish(effects);
        const float blur = LeftOfBlur(state);
        if (blur > 0) post.CoverSoftly(effects, blur);
        return;
    }
    // Behind a curtain the picture is finished once in each of the ways, so that no shader has to be translated later.
    // FinishSides is one of them, because Finish calls it only at high speed.
    for (const auto way :
         {&PostPicture::Finish, &PostPicture::FinishSides, &PostPicture::FinishPlainly, &PostPicture::FinishSoftly})
        if (ahead.TakePiece()) (post.*way)(effects);
    if (ahead.TakePiece()) post.CoverSoftly(effects, 1);
}

void CollectPasses(State& state) {
    // Cameras with a target come before those of the window, which may show their pictures.
    const auto comesFirst = [](const Camera* a, const Camera* b) {
        return std::tuple(!a->Target, a->Depth) < std::tuple(!b->Target, b->Depth);
    };
    std::vector<Camera*>& cameras = state.Cameras;
    cameras.clear();
    for (Camera* camera : Camera::Active())
        cameras.insert(std::upper_bound(cameras.begin(), cameras.end(), camera, comesFirst), camera);
    state.PassCount = cameras.size();
    while (state.Passes.size() < cameras.size()) state.Passes.push_back(std::make_unique<Pass>());
    for (std::size_t i = 0; i < cameras.size(); ++i) {
        const PostEffects* effects = cameras[i]->Owner().Get<PostEffects>();
        const bool showsEffects = effects && !cameras[i]->Target;
        state.Passes[i]->Eye = cameras[i];
        state.Passes[i]->Effects = showsEffects ? effects : nullptr;
        state.Passes[i]->IsSoft = showsEffects && state.IsVeiled;
    }
}

// Finds what each camera sees, and sends it to the graphics card.
void PreparePasses(const Atmosphere& air, State& state) {
    RenderList::Instance().Refresh(state.Frame);
    state.Instances.clear();
    state.Sprites.Clear();
    const Camera* main = Camera::Main();  // the shadows lie around it
    if (SunCastsShadows())
        state.Shadows.Prepare(*Light::Sun(), main ? *main : *state.Passes[0]->Eye, state.Frame, state.Instances);
    for (std::size_t i = 0; i < state.PassCount; ++i) {
        Pass& pass = *state.Passes[i];
        pass.Values = FrameValues::Of(*pass.Eye, air, state.Shadows.FromWorld());
        Gather(pass, air, state);
        state.Statistics.Objects += pass.Meshes.SeenObjects();
    }
    state.Statistics.UploadedBytes += GpuMesh::SetInstances(state.Instances) + state.Sprites.Upload();
    if (!state.ValuesBuffer) glGenBuffers(1, &state.ValuesBuffer);
}

void DrawCameras(State& state) {
    CollectPasses(state);
    if (state.PassCount == 0) return;
    const Atmosphere& air = Environment::Current();
    PreparePasses(air, state);
    // Behind a curtain, shadows and pictures take turns, a frame each. `Postpone` says that something is still undrawn,
    // so that the curtain stays closed.
    const bool isBehindCurtain = DrawAhead::Instance().IsOn();
    const bool isTurnOfShadows = state.Frame % 2 == 0;
    if (SunCastsShadows() && (!isBehindCurtain || isTurnOfShadows)) state.Shadows.Draw();
    if (isBehindCurtain && isTurnOfShadows) return DrawAhead::Instance().Postpone();
    for (std::size_t i = 0; i < state.PassCount; ++i) {
        Pass& pass = *state.Passes[i];
        // Making the textures is enough work for one frame. The next frames draw into them.
        if (isBehindCurtain && MakeMissingPictures(pass, state)) return DrawAhead::Instance().Postpone();
        if (!Draw(pass, air, state)) {
            DrawAhead::Instance().Postpone();
            continue;
        }
        // When a veil appears later on, it switches the fine edges off, and then the graphics driver translates all
        // shaders anew. So the picture is drawn once without fine edges now, while a curtain hides the delay.
        if (isBehindCurtain && pass.Effects && HasFineEdges(pass)) {
            pass.IsSoft = true;  // as behind a veil
            Draw(pass, air, state);
        }
        Renderer::SetClip(nullptr);
        if (!pass.Effects) continue;
        FinishPicture(pass, state);
        state.IsPictureSoft = pass.IsSoft;
    }
}

void DrawOverlays(std::initializer_list<void (*)()> overlays) {
    const Vector2 size = Window::Size();
    for (const auto draw : overlays) {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(0, 0, static_cast<int>(size.X), static_cast<int>(size.Y));
        Renderer::SetDepthTest(false);
        Renderer::SetTwoSided(true);
        Renderer::SetBlend(Blend::Alpha);
        Renderer::SetClip(nullptr);
        draw();
    }
}

bool isResting = false;  // while this is true, nothing is drawn

}  // namespace

void Renderer::DrawFrame(std::initializer_list<void (*)()> overlays) {
    if (!Window::IsOpen() || isResting) return;
    State& state = TheState();
    ++state.Frame;
    state.Statistics = {};
    DrawList::Triangles = DrawList::DrawCalls = 0;
    glFrontFace(GL_CW);
    if (Camera::Active().empty()) {
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glClearColor(0, 0, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    DrawAhead::Instance().BeginFrame();
    DrawCameras(state);
    DrawAhead::Instance().EndFrame();
    DrawOverlays(overlays);
    state.Statistics.Triangles = DrawList::Triangles;
    state.Statistics.DrawCalls = DrawList::DrawCalls;
}

void Renderer::SetResting(bool rests) { isResting = rests; }

void Renderer::SetVeiled(bool isVeiled) {
    TheState().IsVeiled = isVeiled;
    if (isVeiled) TheState().LastVeiled = Time::UnscaledNow();
}

std::shared_ptr<Texture> Renderer::SoftView() {
    const Camera* eye = Window::IsOpen() ? Camera::Main() : nullptr;
    const PostEffects* effects = eye ? eye->Owner().Get<PostEffects>() : nullptr;
    return effects ? TheState().Post.SoftCopy(*effects, TheState().IsPictureSoft) : nullptr;
}

void Renderer::SetHidden(bool isHidden) {
    if (isHidden)
        DrawAhead::Instance().TurnOn();
    else
        DrawAhead::Instance().TurnOff();
}

bool Renderer::IsReady() { return !Window::IsOpen() || isResting || DrawAhead::Instance().IsDone(); }

void Renderer::SetBlend(Blend blend) {
    struct Factors {
        unsigned Source, Target;
    };
    // In the order of Blend.
    static constexpr Factors factors[] = {
        {GL_ONE, GL_ZERO},                       // Opaque
        {GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA},  // Alpha
        {GL_ONE, GL_ONE_MINUS_SRC_ALPHA},        // Premultiplied
        {GL_SRC_ALPHA, GL_ONE},                  // Additive
        {GL_ZERO, GL_ONE},                       // DepthOnly
        {GL_ONE_MINUS_DST_COLOR, GL_ONE},        // Screen
    };
    const Factors& chosen = factors[static_cast<int>(blend)];
    glDepthMask(blend == Blend::Opaque || blend == Blend::DepthOnly);
    if (blend == Blend::Opaque) return glDisable(GL_BLEND);
    glEnable(GL_BLEND);
    // Some cameras draw into a texture that stays see-through where nothing is drawn. The texture's alpha says how much
    // of each pixel is covered, so that the texture can later be drawn over another picture. DepthOnly covers nothing,
    // and leaves the alpha as it is.
    constexpr Factors covers{GL_ONE, GL_ONE_MINUS_SRC_ALPHA}, keeps{GL_ZERO, GL_ONE};
    const Factors& forAlpha = blend == Blend::DepthOnly ? keeps : covers;
    glBlendFuncSeparate(chosen.Source, chosen.Target, forAlpha.Source, forAlpha.Target);
}

void Renderer::SetBlend(float opacity) {
    glDepthMask(GL_FALSE);
    glEnable(GL_BLEND);
    glBlendColor(0, 0, 0, opacity);
    glBlendFuncSeparate(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA, GL_ZERO, GL_ONE);
}

void Renderer::SetDepthTest(bool tests) {
    if (!tests) return glDisable(GL_DEPTH_TEST);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
}

void Renderer::SetTwoSided(bool isTwoSided) {
    if (isTwoSided)
        glDisable(GL_CULL_FACE);
    else
        glEnable(GL_CULL_FACE);
}

void Renderer::SetClip(const Rectangle* area) {
    if (!area) return glDisable(GL_SCISSOR_TEST);
    glEnable(GL_SCISSOR_TEST);
    glScissor(static_cast<int>(std::lround(area->X)), static_cast<int>(std::lround(area->Y)),
              static_cast<int>(std::lround(std::max(area->Width, 0.0f))),
              static_cast<int>(std::lround(std::max(area->Height, 0.0f))));
}

void Renderer::Finish() { glFinish(); }

const Renderer::Statistics& Renderer::LastFrame() { return TheState().Statistics; }

bool Renderer::SavePicture(const std::filesystem::path& file) {
    if (!Window::IsOpen()) return false;
    const Vector2 size = Window::Size();
    const std::shared_ptr<Texture> picture = Texture::Create(static_cast<int>(size.X), static_cast<int>(size.Y));
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, picture->Width(), picture->Height(), GL_RGBA, GL_UNSIGNED_BYTE, picture->GetPixels().data());
    constexpr std::uint32_t opaque = 0xff000000;  // the alpha of a pixel
    for (std::uint32_t& pixel : picture->GetPixels()) pixel |= opaque;
    return picture->SavePng(file);
}

}  // namespace engine
