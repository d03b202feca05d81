#pragma once

// <version> must come first: it tells asio what the standard library can do. Files that disagree on that would free
// each other's memory wrongly.
#include <version>

#include <asio/buffer.hpp>
#include <asio/executor_work_guard.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/steady_timer.hpp>
#include <asio/write.hpp>
