// A stand-in game as a program of its own, for tests that look for running games and for trying the program by hand.

#include "core/TextUtil.h"
#include "support/StandInGame.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sys/prctl.h>

namespace {

constexpr const char* kUsage = "Usage: %s [--game 1|2|3|4|5] [--port N] [FOLDER]\n"
                               "Answers scripts as the game would. FOLDER becomes the game's folder.\n";
constexpr const char* kFolders[] = {"Images",    "Sounds",         "Backgrounds",        "Genetics",
                                    "Body Data", "Overlay Data",   "Catalogue",          "Bootstrap",
                                    "Journal",   "Resource Files", "Exported Creatures", "Shaders"};

struct Options
{
    int game = 3;
    int port = 0;
    std::filesystem::path folder = ".";
};

bool ReadOptions(int argc, char** argv, Options& options)
{
    for (int i = 1; i < argc; ++i) {
        const std::string argument = argv[i];
        if (argument == "--game" || argument == "--port") {
            int& number = argument == "--game" ? options.game : options.port;
            if (++i == argc || !TryParseInt(argv[i], number))
                return false;
        } else if (argument.starts_with('-')) {
            return false;
        } else {
            options.folder = argument;
        }
    }
    return options.game >= 1 && options.game <= 5;
}

/// Makes the folder look like a newer game's, as far as it doesn't yet.
void PrepareFolder(GameVersion game)
{
    for (const char* folder : kFolders)
        std::filesystem::create_directories(folder);
    if (std::filesystem::exists("machine.cfg"))
        return;
    const std::string name = game == GameVersion::Creatures3 ? "Docking Station" : GameVersionDisplayName(game);
    std::ofstream config("machine.cfg");
    config << "\"Game Name\" \"" << name << "\"\n\"Main Directory\" \".\"\n";
    for (const char* folder : kFolders)
        config << '"' << folder << " Directory\" \"" << folder << "\"\n";
}

} // namespace

int main(int argc, char** argv)
{
    Options options;
    if (!ReadOptions(argc, argv, options)) {
        fprintf(stderr, kUsage, argv[0]);
        return 2;
    }
    const auto game = static_cast<GameVersion>(options.game);
    std::filesystem::create_directories(options.folder);
    std::filesystem::current_path(options.folder);

    prctl(PR_SET_PDEATHSIG, SIGTERM); // don't outlive whoever started this
    sigset_t ending;
    sigemptyset(&ending);
    sigaddset(&ending, SIGTERM);
    sigaddset(&ending, SIGINT);
    sigprocmask(SIG_BLOCK, &ending, nullptr);

    if (IsNewerGame(game))
        PrepareFolder(game);
    StandInGame standIn(game, options.port);
    if (!standIn.Port()) {
        std::cerr << "The stand-in for " << GameVersionDisplayName(game)
                  << " can't start: none of its ports is free.\n";
        return 1;
    }
    for (const char* folder : kFolders)
        standIn.SetInfo(std::string("unix.user.") + folder + " Directory", std::filesystem::current_path() / folder);
    for (const char* key : {"unix.user.Main Directory", "unix.install.Main Directory"})
        standIn.SetInfo(key, std::filesystem::current_path());
    std::cout << "Port " << standIn.Port() << std::endl;

    const timespec glance = {0, 50'000'000};
    while (!standIn.HasVanished() && sigtimedwait(&ending, nullptr, &glance) < 0) {
    }
    return 0;
}
