#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"
#include "gamedata/CarValues.h"
#include "vehicle/body/DecalData.h"

namespace vexa {

// How the file of a car model describes its body. All lengths are in metres. Places count from the point on the ground
// in the middle between the axles, and z points to the nose.

// What a piece of a car is made of. The first three are the paints of the car's look.
enum class BodyLook {
    Paint,
    Second,
    Third,
    Trim,
    Dark,
    Metal,
    Glass,
    Lamp,
    Amber,
    TailLamp,
    White,
    Gap,  // the dark line between two panels, in a shade of the paint
    Helmet,
    HelmetStripe,  // like the helmet, in the driver's own colours
    Pane,          // glass that one sees through
    Seat,
    Neon
};
inline constexpr std::string_view BodyLookNames[] = {"Paint",  "Second",       "Third", "Trim",     "Dark",  "Metal",
                                                     "Glass",  "Lamp",         "Amber", "TailLamp", "White", "Gap",
                                                     "Helmet", "HelmetStripe", "Pane",  "Seat",     "Neon"};
constexpr std::span<const std::string_view> NamesOf(BodyLook) { return BodyLookNames; }

enum class BodySide { Nose, Tail, Flank, Deck, Roof };
inline constexpr std::string_view BodySideNames[] = {"Nose", "Tail", "Flank", "Deck", "Roof"};
constexpr std::span<const std::string_view> NamesOf(BodySide) { return BodySideNames; }

// Lies on the body's skin and follows it: a lamp, a grille, a bumper, a scoop. A plate that isn't in the car's middle
// is repeated on the other side.
struct BodyPlate {
    BodySide On = BodySide::Nose;
    BodyLook Look = BodyLook::Trim;
    // The plate's middle. On nose and tail: how far it lies from the car's middle, measured along the curved skin, and
    // its height. On the flank: z and height. On deck and roof: x and z.
    Vector2 At;
    Vector2 Size{0.2f, 0.1f};
    float Out = 0.015f;   // how far it stands out
    float Bevel = 0.01f;  // how far its sides lean
    bool Round = false;   // a disc in place of a box
    float Corner = 0;     // how much is cut off a box's corners
    // The outer end of a plate is the one farther from the car's middle. On the flank, it is the one nearer to the
    // nose. A plate in the car's middle has two outer ends, and leans and tapers from its own middle towards both.
    // On deck and roof, up is towards the nose, and the height of a plate is its length along the car.
    float Lean = 0;   // metres that the plate rises for each metre towards its outer end
    float Taper = 1;  // height of the outer end, as a share of the height of the inner end

    static void Describe(auto& type) {
        type.Field("On", &BodyPlate::On);
        type.Field("Look", &BodyPlate::Look);
        type.Field("At", &BodyPlate::At);
        type.Field("Size", &BodyPlate::Size);
        type.Field("Out", &BodyPlate::Out);
        type.Field("Bevel", &BodyPlate::Bevel);
        type.Field("Round", &BodyPlate::Round);
        type.Field("Corner", &BodyPlate::Corner);
        type.Field("Lean", &BodyPlate::Lean);
        type.Field("Taper", &BodyPlate::Taper);
    }
};

// A bevelled block that stands free: a wing, a mirror, a seat. A block that isn't in the car's middle is repeated
// on the other side, unless it is Single.
struct BodyBlock {
    BodyLook Look = BodyLook::Trim;
    Vector3 At, Size, Turn;  // the place of its middle, its size, and its turn in degrees
    Vector2 Taper{1, 1};     // width and length of its top, as shares of its bottom's
    float Bevel = 0.02f;
    bool Single = false;

    static void Describe(auto& type) {
        type.Field("Look", &BodyBlock::Look);
        type.Field("At", &BodyBlock::At);
        type.Field("Size", &BodyBlock::Size);
        type.Field("Turn", &BodyBlock::Turn);
        type.Field("Taper", &BodyBlock::Taper);
        type.Field("Bevel", &BodyBlock::Bevel);
        type.Field("Single", &BodyBlock::Single);
    }
};

// Round bars along a line, on both sides: cages, racks, rails.
struct BodyTube {
    BodyLook Look = BodyLook::Trim;
    float Radius = 0.025f;
    std::vector<Vector3> Path;

    static void Describe(auto& type) {
        type.Field("Look", &BodyTube::Look);
        type.Field("Radius", &BodyTube::Radius);
        type.Field("Path", &BodyTube::Path);
    }
};

// The house of glass on top of the body. Points are z and height.
struct BodyCabin {
    float WindscreenBase = 0.7f, BackBase = -1.2f;  // where the glass rises from the deck
    Vector2 RoofFront{0.2f, 1.35f}, RoofBack{-0.8f, 1.33f};
    float BaseWidth = 0.9f, RoofWidth = 0.72f;      // shares of the width of the body below
    float Bow = 0.1f;                               // how far the screens curve out
    float FrontPillar = 0.07f, BackPillar = 0.16f;  // breadth of the pillars before and behind the side windows
    std::vector<float> Pillars;                     // z of the pillars between the side windows, from the back
    BodyLook PillarLook = BodyLook::Paint;
    BodyLook BackLook = BodyLook::Glass;  // of the rear window
    float Crown = 0.03f;                  // how much the roof rises to its middle
    bool IsOpen = false;                  // there is no cabin: the driver sits in the open
    bool IsRoadster = false;              // nothing but a windscreen: its driver sits in plain view

    static void Describe(auto& type) {
        type.Field("WindscreenBase", &BodyCabin::WindscreenBase);
        type.Field("BackBase", &BodyCabin::BackBase);
        type.Field("RoofFront", &BodyCabin::RoofFront);
        type.Field("RoofBack", &BodyCabin::RoofBack);
        type.Field("BaseWidth", &BodyCabin::BaseWidth);
        type.Field("RoofWidth", &BodyCabin::RoofWidth);
        type.Field("Bow", &BodyCabin::Bow);
        type.Field("FrontPillar", &BodyCabin::FrontPillar);
        type.Field("BackPillar", &BodyCabin::BackPillar);
        type.Field("Pillars", &BodyCabin::Pillars);
        type.Field("PillarLook", &BodyCabin::PillarLook);
        type.Field("BackLook", &BodyCabin::BackLook);
        type.Field("Crown", &BodyCabin::Crown);
        type.Field("IsOpen", &BodyCabin::IsOpen);
        type.Field("IsRoadster", &BodyCabin::IsRoadster);
    }
};

// The openings in the body round the wheels.
struct BodyArches {
    bool IsOpen = false;  // the wheels stand free beside the body
    float Gap = 0.045f;   // between tyre and body
    float Flare = 0.05f;  // how far the lips stand out
    float Lip = 0.06f;    // their breadth
    float Square = 0;     // 0 round, 1 boxy
    BodyLook Look = BodyLook::Paint;

    static void Describe(auto& type) {
        type.Field("IsOpen", &BodyArches::IsOpen);
        type.Field("Gap", &BodyArches::Gap);
        type.Field("Flare", &BodyArches::Flare);
        type.Field("Lip", &BodyArches::Lip);
        type.Field("Square", &BodyArches::Square);
        type.Field("Look", &BodyArches::Look);
    }
};

struct WheelDesign {
    int Spokes = 5;
    float SpokeWidth = 0.34f;  // at the hub, as a share of the rim's radius
    float SpokeTaper = 0.7f;   // width at the rim, as a share of the width at the hub
    bool Twin = false;         // each spoke is a pair
    float Dish = 0.25f;        // how deep the hub lies, as a share of the tyre's width
    float RimSize = 0.7f;      // as a share of the tyre's radius
    bool Knobs = false;        // coarse tread
    engine::Color Color = engine::Color::Hex("#C9CCD2");
    engine::Color Lip = engine::Color::Hex("#DFE2E6");  // colour of the rim's outer edge
    // Letters on the tyre's side are drawn as a ring of this colour. A transparent colour means that there are none.
    engine::Color Letters{0, 0, 0, 0};

    static void Describe(auto& type) {
        type.Field("Spokes", &WheelDesign::Spokes);
        type.Field("SpokeWidth", &WheelDesign::SpokeWidth);
        type.Field("SpokeTaper", &WheelDesign::SpokeTaper);
        type.Field("Twin", &WheelDesign::Twin);
        type.Field("Dish", &WheelDesign::Dish);
        type.Field("RimSize", &WheelDesign::RimSize);
        type.Field("Knobs", &WheelDesign::Knobs);
        type.Field("Color", &WheelDesign::Color);
        type.Field("Lip", &WheelDesign::Lip);
        type.Field("Letters", &WheelDesign::Letters);
    }
};

// The look of a car model.
struct CarBodyDesign {
    // The design in the car's file; made on first use and kept.
    static const CarBodyDesign& Of(const CarValues& values);

    // The line of the shoulders from tail to nose: z and height.
    std::vector<Vector2> Shoulder{{-2, 0.8f}, {-1.8f, 0.9f}, {1.7f, 0.85f}, {2, 0.7f}};
    // The outline seen from above, from tail to nose: z and half the width.
    std::vector<Vector2> Plan{{-2, 0.8f}, {-1.7f, 0.95f}, {1.6f, 0.95f}, {2, 0.78f}};
    // The shape of the flank, from bottom to top. The first number of a point says how high it lies: 0 is at the floor,
    // and 1 at the shoulder. The second number is the body's width at this height, as a share of the full width.
    std::vector<Vector2> Section{{0, 0.93f}, {0.35f, 0.98f}, {0.7f, 1}, {1, 0.95f}};
    float Floor = 0.24f;  // the height of the body's lower edge
    // The height of the floor behind the rear wheels. It only counts when it is above Floor. With a higher floor there,
    // the camera behind the car sees the rear tyres.
    float TailFloor = 0;
    float Bevel = 0.05f;  // how much is cut off the edges along the shoulders and round nose and tail
    float Crown = 0.04f;  // how much the deck rises to its middle
    // The shape of nose and tail, seen from the side. Each point is a height, and how far the body stands back there
    // from the end of the car. At the left and right corners it stands back farther, by NoseBow or TailBow.
    std::vector<Vector2> Nose{{0.2f, 0.05f}, {0.4f, 0}, {0.8f, 0.08f}};
    std::vector<Vector2> Tail{{0.2f, 0.08f}, {0.5f, 0}, {0.9f, 0.06f}};
    float NoseBow = 0.1f, TailBow = 0.05f;
    std::string Skin = "skins/plain";  // the sprite that says where each paint goes, unless the player chose another
    DecalData Decals;
    BodyArches Arches;
    BodyCabin Cabin;
    WheelDesign Wheels;
    std::vector<float> Doors;  // z of the gaps at the ends of the doors, from the front
    // Where the driver's whole figure sits, in a car whose Cabin has IsOpen or IsRoadster. Zero in all other cars: they
    // show only a part of him.
    Vector3 Driver;
    // An exhaust that isn't in the car's middle is repeated on the other side, unless SingleExhaust is true.
    std::vector<Vector3> Exhausts;
    float ExhaustSize = 0.04f;  // radius
    bool SingleExhaust = false;
    std::string NumberPlate;  // capitals and digits, written on the white plates in the middle of nose and tail
    std::vector<BodyPlate> Plates;
    std::vector<BodyBlock> Blocks;
    std::vector<BodyTube> Tubes;

    static void Describe(auto& type) {
        type.Field("Shoulder", &CarBodyDesign::Shoulder);
        type.Field("Plan", &CarBodyDesign::Plan);
        type.Field("Section", &CarBodyDesign::Section);
        type.Field("Floor", &CarBodyDesign::Floor);
        type.Field("TailFloor", &CarBodyDesign::TailFloor);
        type.Field("Bevel", &CarBodyDesign::Bevel);
        type.Field("Crown", &CarBodyDesign::Crown);
        type.Field("Nose", &CarBodyDesign::Nose);
        type.Field("Tail", &CarBodyDesign::Tail);
        type.Field("Skin", &CarBodyDesign::Skin);
        type.Field("Decals", &CarBodyDesign::Decals);
        type.Field("NoseBow", &CarBodyDesign::NoseBow);
        type.Field("TailBow", &CarBodyDesign::TailBow);
        type.Field("Arches", &CarBodyDesign::Arches);
        type.Field("Cabin", &CarBodyDesign::Cabin);
        type.Field("Wheels", &CarBodyDesign::Wheels);
        type.Field("Doors", &CarBodyDesign::Doors);
        type.Field("Driver", &CarBodyDesign::Driver);
        type.Field("Exhausts", &CarBodyDesign::Exhausts);
        type.Field("ExhaustSize", &CarBodyDesign::ExhaustSize);
        type.Field("SingleExhaust", &CarBodyDesign::SingleExhaust);
        type.Field("NumberPlate", &CarBodyDesign::NumberPlate);
        type.Field("Plates", &CarBodyDesign::Plates);
        type.Field("Blocks", &CarBodyDesign::Blocks);
        type.Field("Tubes", &CarBodyDesign::Tubes);
    }
};

}  // namespace vexa
