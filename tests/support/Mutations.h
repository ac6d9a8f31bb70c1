#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <random>
#include <string>
#include <string_view>
#include <vector>

/// Damages valid samples in the ways in which files and replies get damaged: cut off, changed, doubled, extended.
/// The same seed gives the same inputs each time.
class Mutator
{
public:
    explicit Mutator(std::vector<std::string> samples, std::uint32_t seed = 1)
        : m_samples(std::move(samples)), m_random(seed)
    {}

    std::string Next()
    {
        std::string input = Sample();
        for (std::size_t changes = 1 + Below(4); changes > 0; --changes)
            Damage(input);
        return input;
    }

private:
    std::size_t Below(std::size_t limit) { return limit == 0 ? 0 : m_random() % limit; }
    const std::string& Sample() { return m_samples[Below(m_samples.size())]; }

    void Damage(std::string& input)
    {
        const std::size_t at = Below(input.size() + 1);
        const std::size_t count = Below(std::min<std::size_t>(input.size() - at, 64) + 1);
        switch (Below(7)) {
        case 0:
            input.resize(at);
            break;
        case 1:
            input.erase(at, count);
            break;
        case 2:
            input.insert(at, input.substr(at, count));
            break;
        case 3: {
            const std::string& other = Sample();
            input.insert(at, other.substr(Below(other.size() + 1), 64));
            break;
        }
        case 4:
            input.append(1 + Below(16), static_cast<char>(m_random()));
            break;
        case 5:
            if (at < input.size())
                input[at] = static_cast<char>(m_random());
            break;
        default:
            ChangeNumber(input, at);
        }
    }

    /// Puts a number there that lengths and counts trip over.
    void ChangeNumber(std::string& input, std::size_t at)
    {
        constexpr std::array<std::uint32_t, 9> kNumbers = {0,          1,          0x7F,       0xFF,      0xFFFF,
                                                           0x7FFFFFFF, 0x80000000, 0xFFFFFFFC, 0xFFFFFFFF};
        const std::uint32_t number = kNumbers[Below(kNumbers.size())];
        for (std::size_t i = 0; i < 4 && at + i < input.size(); ++i)
            input[at + i] = static_cast<char>(number >> (8 * i));
    }

    std::vector<std::string> m_samples;
    std::mt19937 m_random;
};

/// Hands damaged forms of the samples to a reader, which must refuse or read them without harm. The sanitizers watch:
/// each input lies in memory of just its size. `read` checks what must hold for whatever it got.
inline void ReadMutations(std::vector<std::string> samples, const std::function<void(std::string_view)>& read,
                          int rounds = 2000)
{
    for (const std::string& sample : samples)
        read(sample);
    Mutator mutator(std::move(samples));
    for (int round = 0; round < rounds; ++round) {
        const std::string input = mutator.Next();
        const std::vector<char> exact(input.begin(), input.end());
        read({exact.data(), exact.size()});
    }
}
