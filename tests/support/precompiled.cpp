// Only here to precompile the headers that all tests share.
