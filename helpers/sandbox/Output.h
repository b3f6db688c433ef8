#pragma once

#include "checked.h"
#include "platform/Descriptor.h"

#include <algorithm>
#include <array>
#include <climits>
#include <fcntl.h>
#include <limits>
#include <poll.h>
#include <string_view>
#include <sys/ioctl.h>
#include <sys/stat.h>

/// Passes on what a command prints, to its standard output or error.
class Output
{
public:
    explicit Output(Descriptor target) : m_target(std::move(target))
    {
        int ends[2];
        checked(pipe2(ends, O_CLOEXEC), "command");
        m_source = Descriptor(ends[0]);
        m_commands = Descriptor(ends[1]);
    }
    Output(const Output &) = delete;

    /// The end for the command. Others must let go of it, or the output never ends.
    Descriptor &commands() { return m_commands; }
    bool isOpen() const { return m_source.isOpen(); }
    std::size_t size() const { return m_size; }

    pollfd polled() const
    {
        return m_waiting.empty() ? pollfd{m_source.number(), POLLIN, 0} : pollfd{m_target.number(), POLLOUT, 0};
    }
    /// Both go to one file or terminal.
    bool hasSameTarget(const Output &other) const
    {
        struct stat own, others;
        return fstat(m_target.number(), &own) == 0 && fstat(other.m_target.number(), &others) == 0 &&
               own.st_dev == others.st_dev && own.st_ino == others.st_ino;
    }
    /// Somebody hears what is printed.
    bool isHeard() const { return m_target.isOpen(); }
    /// When there is something to do. False when nobody wants the rest.
    bool goOn()
    {
        if (m_waiting.empty()) {
            const ssize_t size = read(m_source.number(), m_bytes.data(), std::min(m_bytes.size(), m_rest));
            m_waiting = {m_bytes.data(), std::size_t(std::max<ssize_t>(size, 0))};
            m_size += m_waiting.size();
            if (size <= 0)
                m_source.close();
            if (!m_target.isOpen())
                m_waiting = {};
            else if (m_rest != all)
                m_rest -= m_waiting.size();
            return true;
        }
        // So little never has to wait.
        const ssize_t size =
            write(m_target.number(), m_waiting.data(), std::min<std::size_t>(m_waiting.size(), PIPE_BUF));
        if (size < 0 && errno != EAGAIN)
            return false;
        m_waiting.remove_prefix(std::size_t(std::max<ssize_t>(size, 0)));
        return true;
    }
    /// Passes on no more than what is printed already. Call it until nobody hears the rest.
    void finish()
    {
        int unread = 0;
        if (m_rest == all)
            m_rest = ioctl(m_source.number(), FIONREAD, &unread) == 0 ? std::size_t(unread) : 0;
        if (m_rest == 0 && m_waiting.empty())
            silence();
    }
    /// Nobody hears the rest. It is still read, because a server would fail at its next line without a reader.
    void silence()
    {
        m_target.close();
        m_waiting = {};
        m_rest = all;
    }
    /// With a last sentence.
    void end(std::string_view sentence)
    {
        [[maybe_unused]] const ssize_t size = write(m_target.number(), sentence.data(), sentence.size());
        m_waiting = {};
        m_source.close();
    }

private:
    Descriptor m_target;
    Descriptor m_source;
    Descriptor m_commands;
    std::array<char, 64 * 1024> m_bytes;
    std::string_view m_waiting;
    std::size_t m_size = 0;
    static constexpr std::size_t all = std::numeric_limits<std::size_t>::max();
    std::size_t m_rest = all;
};
