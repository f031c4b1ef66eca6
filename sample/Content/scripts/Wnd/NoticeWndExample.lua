return {
  title = 'Welcome to Willowmere', content = 'What you build here stays. So do the friends who help you.',
  picture = 'ui://Resources/lantern',
}
