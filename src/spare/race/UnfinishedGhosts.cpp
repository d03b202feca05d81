/*
 * Packs the player's drive into a record and posts it to the server. Both senders share
 * DescribeDrive: PostUnfinishedGhost takes the drive from a live recorder, SendABGhost takes the
 * ghost kept in the race's results and adds the test group.
 */
#include "spare/race/UnfinishedGhosts.h"

#include "backend/ServerAPI.h"
#include "career/RaceObject.h"
#include "player/record/PlayerData.h"
#include "race/drivers/GhostRecorder.h"

namespace vexa {

static constexpr float LongestDrive = 300;  // seconds

UnfinishedGhostDTO DescribeDrive(const RaceObject& race, const GhostData& drive) {
    const PlayerData& player = *PlayerData::Self;
    // The lap times of the player's car must exist by now, as must PlayerData::Self, because both
    // are dereferenced here.
    const auto laps = race.Results.LapTimesOf(*race.Player.PlayerCar);
    UnfinishedGhostDTO ghost;
    ghost.TrackId = race.RaceInfo.TrackData.Id;
    ghost.BestLap = laps->BestLap();
    ghost.TotalTime = laps->TotalTime();
    ghost.GhostData = drive.Text();
    ghost.PlayerData.PlayerId = player.Profile.Id;
    ghost.PlayerData.PlayerName = player.Profile.Name;
    ghost.PlayerData.PlayerAvatar = player.Profile.Avatar;
    ghost.PlayerData.PlayerTrophies = player.Progression.CareerTrophies;
    return ghost;
}

void PostUnfinishedGhost(const RaceObject& race, GhostRecorder& recorder) {
    // Comes before the time check, so the recording ends even when nothing is sent.
    recorder.StopRecording();
    UnfinishedGhostDTO ghost = DescribeDrive(race, recorder.GetGhostData());
    // In spite of the function's name, only finished drives are sent: when a lap is missing, TotalTime is far above
    // LongestDrive.
    if (ghost.TotalTime < LongestDrive) ServerAPI::UnfinishedGhostAPI::PostUnfinishedGhost(/*callback=*/{}, ghost);
}

void SendABGhost(const RaceObject& race, int testGroup) {
    if (!race.Results.PlayerGhostData) return;
    UnfinishedGhostDTO ghost = DescribeDrive(race, *race.Results.PlayerGhostData);
    ghost.TestGroup = testGroup;
    // The callback is empty, so the log line below tells that the request was made, not that the
    // server took it.
    ServerAPI::UnfinishedGhostAPI::PostABGhost(/*callback=*/{}, ghost);
    Log("A/B Ghost sent");
}

}  // namespace vexa
