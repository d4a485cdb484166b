/*
 * Maps addresses to screens and sends people on when a page is not for them. Nothing is routed
 * until the session is restored; then two guards split the routes by whether there is a user, and
 * addresses that match nothing fall to Start. The guards and Start share the return route, a page
 * somebody asked for before signing in, and use the last route when there is none. The screens
 * load on demand.
 */
import { Suspense, useEffect } from 'react';
import { Navigate, Outlet, Route, Routes, useLocation } from 'react-router';
import { readHandoffChallenge } from '@/account/sign-in/androidHandoff';
import { FetchAhead } from '@/app/start/FetchAhead';
import { readLastRoute } from '@/app/start/lastRoute';
import { forgetReturnRoute, returnRouteFor } from '@/app/start/returnRoute';
import { useSessionRestore } from '@/app/start/useSessionRestore';
import { appRoutes } from '@/contract/appRoutes';
import { text } from '@/i18n/text';
import { useLanguage } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { ScreenOnDemand } from '@/ui/controls/ScreenOnDemand';
import { SplashScreen } from '@/ui/controls/SplashScreen';
import { ChatHomePlaceholder } from './ChatHomePlaceholder';
import {
  authedShell,
  boardsView,
  botScreen,
  botWorkspaceRedirect,
  chatLayout,
  conversationScreen,
  directConnectPage,
  exploreScreen,
  loginPage,
  petScreen,
  registerPage,
  settingsPage,
} from './lazyScreens';

/** The old page stays until the new one has arrived, so there has to be something to see. */
function Redirect({ to }: { to: string }) {
  // With replace, the address that redirected drops out of the history; otherwise going back would
  // land on it and be sent forward again.
  return (
    <>
      <SplashScreen label={text('Loading…')} />
      <Navigate to={to} replace />
    </>
  );
}

/**
 * Also carries people onward after signing in: once the user is set, this renders again and
 * redirects. The page they had asked for wins over the last one they saw.
 */
function SignedOutOnly() {
  const user = useAuthStore((state) => state.user);
  const { search } = useLocation();
  // The browser of somebody who signs in to the Android app may have a session of its own.
  const isForAndroidApp = readHandoffChallenge(new URLSearchParams(search)) !== null;
  if (user === null || isForAndroidApp) return <Outlet />;
  return <Redirect to={returnRouteFor(user.id) ?? readLastRoute()} />;
}

function SignedInOnly() {
  const isSignedIn = useAuthStore(({ user }) => user !== null);
  // The return route is dropped only here, after the redirect that read it has arrived. Forgetting
  // it sooner would send people to their last route instead.
  useEffect(() => {
    if (isSignedIn) forgetReturnRoute();
  }, [isSignedIn]);
  return isSignedIn ? <ScreenOnDemand screen={authedShell} /> : <Redirect to="/login" />;
}

/** `/` is no page of its own; `/?add=NAME` is the address of a shared profile. */
function Start() {
  // For '/?add=mina' this leads to '/chat?add=mina', and from there to '/login' if nobody is
  // signed in. The name was decoded by URLSearchParams, so it is encoded again; other parameters
  // are dropped.
  const { pathname, search } = useLocation();
  const name = new URLSearchParams(search).get('add');
  const isSharedProfile = pathname === '/' && name !== null;
  const userId = useAuthStore(({ user }) => user?.id ?? null);
  if (isSharedProfile) return <Redirect to={`/chat?add=${encodeURIComponent(name)}`} />;
  // Google leads back to the start, whatever somebody was asked to sign in for.
  const askedFor = userId === null ? null : returnRouteFor(userId);
  return <Redirect to={askedFor ?? readLastRoute()} />;
}

/**
 * Shared by the two addresses under which the screen can be reached, as is the one below.
 */
const explore = <ScreenOnDemand screen={exploreScreen} />;
const pet = <ScreenOnDemand screen={petScreen} />;

export function AppRouter() {
  useSessionRestore();
  useLanguage();
  const status = useAuthStore((state) => state.status);
  // The user is still null at this point even for somebody with a session, so routing now would
  // send them to '/login'.
  if (status === 'loading') return <SplashScreen />;
  // The guards are routes without a path that wrap their children. Offline chat stands outside
  // both and opens with or without a session, while every page for signed-in people is nested in
  // the chat layout as well.
  return (
    <Suspense fallback={<SplashScreen label={text('Loading…')} />}>
      <Routes>
        <Route
          path={appRoutes.offlineChat}
          element={<ScreenOnDemand screen={directConnectPage} />}
        />
        <Route element={<SignedOutOnly />}>
          <Route path={appRoutes.signIn} element={<ScreenOnDemand screen={loginPage} />} />
          <Route path={appRoutes.registration} element={<ScreenOnDemand screen={registerPage} />} />
        </Route>
        <Route element={<SignedInOnly />}>
          <Route element={<ScreenOnDemand screen={chatLayout} />}>
            <Route path={appRoutes.chats} element={<ChatHomePlaceholder />} />
            <Route
              path={appRoutes.conversation}
              element={<ScreenOnDemand screen={conversationScreen} />}
            />
            <Route path={appRoutes.exploreInChats} element={explore} />
            <Route path={appRoutes.explore} element={explore} />
            <Route path={appRoutes.boards} element={<ScreenOnDemand screen={boardsView} />} />
            <Route
              path={appRoutes.botWorkspace}
              element={<ScreenOnDemand screen={botWorkspaceRedirect} />}
            />
            <Route path={appRoutes.bot} element={<ScreenOnDemand screen={botScreen} />} />
            <Route path={appRoutes.petInChats} element={pet} />
            <Route path={appRoutes.pet} element={pet} />
            <Route path={appRoutes.settings} element={<ScreenOnDemand screen={settingsPage} />} />
          </Route>
        </Route>
        <Route path="*" element={<Start />} />
      </Routes>
      <FetchAhead />
    </Suspense>
  );
}
